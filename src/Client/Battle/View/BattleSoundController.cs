using Kesh.Client.Foundation.Assets;
using Kesh.Client.Ui.Sounds;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Battle.View;

using Chain = AssetLink<SoundActionChainConfig>;

/// <summary>
/// Plays the sounds of a battle. If a unit doesn't have its own sound for an event, the common one is played.
/// </summary>
public sealed class BattleSoundController(SoundSettings soundSettings) : IInitializable, IDisposable
{
    private readonly CompositeDisposable _disposable = [];

    public void Initialize() => Streams.AddRange(
        _disposable,
        Streams.Subscribe<UnitView>(
            BattleSoundEvent.Create, view => Play(view, SoundsOf(view).Create, soundSettings.BattleCreateSound)),
        Streams.Subscribe<UnitView>(
            BattleSoundEvent.AttackStart, view => Play(view, SoundsOf(view).AttackStart, soundSettings.BattleAttackSound)),
        Streams.Subscribe<UnitView>(
            BattleSoundEvent.AttackImpact, view => Play(view, SoundsOf(view).AttackImpact, soundSettings.BattleAttackSound)),
        Streams.Subscribe<BulletView>(
            BattleSoundEvent.BulletHit, view => Play(view, soundSettings.GetBulletSound(view.Bullet?.Conf.Record.Prefab ?? ""))),
        Streams.Subscribe<UnitView>(
            BattleSoundEvent.Hit, view => Play(view, SoundsOf(view).Hit, soundSettings.BattleHitSound)),
        Streams.Subscribe<UnitView>(
            BattleSoundEvent.Death, view => Play(view, SoundsOf(view).Death, soundSettings.BattleDeathSound)),
        Streams.Subscribe<TalentSoundData>(BattleSoundEvent.Talent, PlayTalent),
        Streams.Subscribe<MomentSoundData>(
            BattleSoundEvent.Moment, data => Play(data.Place, ResourceManagerExt.Source.Load<SoundActionChainConfig>(data.Sound))),
        Streams.Subscribe<UnitView>(BattleSoundEvent.LevelUp, view => Play(view, soundSettings.BattleLevelUpSound)),
        Streams.Subscribe<object>(BattleSoundEvent.PingEffect, scope => Play(scope, soundSettings.BattlePingEffectSound)),
        Streams.Subscribe<object>(BattleSoundEvent.RoundWin, scope => Play(scope, soundSettings.BattleRoundWinSound)),
        Streams.Subscribe<object>(BattleSoundEvent.RoundDefeat, scope => Play(scope, soundSettings.BattleRoundDefeatSound)));

    public void Dispose() => _disposable.Dispose();

    /// <summary>
    /// Plays a sound of the battle itself, such as the fall of a castle. The keys are listed in the settings' battle
    /// sounds.
    /// </summary>
    public void PlayByKey(string key, object scope) => Play(scope, soundSettings.GetBattleSound(key));

    /// <summary>Adds the instruments that are meant for fights to the battle's music, or removes them.</summary>
    public void SetFightMusic(bool isFight, object scope) => Streams.Raise(
        isFight ? SoundEvent.ExecuteChain : SoundEvent.StopChain, soundSettings.GetBattleSound("fight-music")?.Asset, scope);

    private static void Play(object scope, Chain? own, Chain? common) =>
        Play(scope, AbstractAssetLink.IsNullOrEmpty(own) ? common : own);

    private static void Play(object scope, Chain? link) => Play(scope, link?.Asset);

    private static void Play(object scope, SoundActionChainConfig? found)
    {
        if (found is { } chain && scope is not UnitView { IsSilent: true })
        {
            Streams.Raise<SoundActionChainConfig?, object?>(SoundEvent.ExecuteChain, chain, scope);
        }
    }

    private UnitSounds SoundsOf(UnitView view) => soundSettings.GetUnitSounds(view.Card?.Prefab ?? "");

    /// <summary>
    /// Plays the sound that the talent's record names, either by its path or by the key of a battle sound.
    /// </summary>
    private void PlayTalent(TalentSoundData data)
    {
        var name = data.Talent.UseSound;
        if (!name.IsEmpty())
        {
            Play(
                data.View,
                ResourceManagerExt.Source.Load<SoundActionChainConfig>(name) ?? soundSettings.GetBattleSound(name)?.Asset);
        }
    }
}
