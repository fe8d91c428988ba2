using System.Text.Json.Serialization;
using Kesh.Client.Foundation.Assets;
using Kesh.Content.Facts;
using Kesh.Engine.Audio;

namespace Kesh.Client.Ui.Sounds;

using Chain = AssetLink<SoundActionChainConfig>;

/// <summary>Sounds that don't belong to a single window: music, clicks, units and battles.</summary>
public sealed class SoundSettings : Fact
{
    /// <summary>The mixer; null if volumes must not be changed.</summary>
    [JsonIgnore]
    public AudioMixer? Mixer { get; set; }

    public Chain? LoadingMusic { get; init; }

    public Chain? BaseMusic { get; init; }

    public Chain? BattleMusic { get; init; }

    /// <summary>Sound of buttons and toggles that have none of their own.</summary>
    public Chain? ClickSound { get; init; }

    public Chain? BattleCreateSound { get; init; }

    public Chain? BattleAttackSound { get; init; }

    public Chain? BattleHitSound { get; init; }

    public Chain? BattleDeathSound { get; init; }

    public Chain? BattleLevelUpSound { get; init; }

    public Chain? BattlePingEffectSound { get; init; }

    /// <summary>Sounds of battles by key, such as "castle-fall".</summary>
    public List<BattleSoundItem> BattleSounds { get; init; } = [];

    public Chain? BattleRoundWinSound { get; init; }

    public Chain? BattleRoundDefeatSound { get; init; }

    /// <summary>Sounds of units, by the folder of their skeletons, such as "units/pan".</summary>
    public Dictionary<string, UnitSounds> Units { get; init; } = [];

    /// <summary>Sounds of bullets that hit something, by their drawings, such as "battle/bullets/soup".</summary>
    public Dictionary<string, Chain> Bullets { get; init; } = [];

    public Chain? GetBattleSound(string key)
    {
        foreach (var item in BattleSounds)
        {
            if (item.Key == key)
            {
                return item.Sound;
            }
        }

        return null;
    }

    public Chain? GetBulletSound(string prefab) => Bullets.GetValueOrDefault(prefab);

    /// <summary>The unit's own sounds. Where a sound is missing, battles play the common one.</summary>
    public UnitSounds GetUnitSounds(string prefab) => Units.GetValueOrDefault(prefab, UnitSounds.None);
}

public sealed record BattleSoundItem(string Key, Chain? Sound);

public sealed record UnitSounds
{
    public static readonly UnitSounds None = new();

    public Chain? Create { get; init; }

    public Chain? AttackStart { get; init; }

    public Chain? AttackImpact { get; init; }

    public Chain? Hit { get; init; }

    public Chain? Death { get; init; }
}
