using System.Globalization;
using System.Numerics;
using Kesh.Client.Battle.Match.Fights;
using Kesh.Client.Battle.View.Shows;
using Kesh.Client.Foundation.Pools;
using Kesh.Content.Battle;
using Kesh.Content.Facts;
using Kesh.Core.Chance;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Simulation;
using Kesh.Simulation.Buffs;
using Kesh.Simulation.Bullets;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Shows a running fight: its units and bullets, and the effects and sounds of hits. It only watches the fight. The
/// code that runs the fight calls <see cref="Place"/> in each displayed frame.
/// </summary>
public sealed class FightView : Component, IFightDisplay
{
    /// <summary>Time in which defeated units leave the field after a round, in seconds.</summary>
    public const float LeavingSeconds = 0.4f;

    /// <summary>
    /// Time in which the remaining units leave the field before the next preparation appears on it, in seconds.
    /// </summary>
    private const float ClearingSeconds = 0.35f;

    /// <summary>Maximum of the random delay after which a revealed unit appears, in seconds.</summary>
    private const float LatestAppearance = 0.23333333f;

    /// <summary>Size of the effect of a hit while there are only a few units on the field.</summary>
    private const float HitSize = 1.2f;

    private const float HitSizeInCrowd = 0.85f;

    /// <summary>Size of the effects of hits in a large crowd, where they would hide too much.</summary>
    private const float HitSizeInConfusion = 0.6f;

    /// <summary>Size of the effect of a fallen unit in a large crowd; 1 is normal.</summary>
    private const float DeathSizeInConfusion = 1.25f;

    /// <summary>
    /// Colour of the effect of a fallen unit on the player's side in a large crowd. It has the colour of the side's
    /// numbers.
    /// </summary>
    private static readonly Rgba FallenFriend = new(0x8f, 0xdb, 0xff);

    private static readonly Rgba FallenFoe = new(0xff, 0x8a, 0x7a);

    private const int SpareUnits = 2;
    private const int SpareEffects = 6;

    private readonly List<UnitView> _units = [];
    private readonly List<BulletView> _bullets = [];
    private readonly CrowdSpread _crowd = new();
    private DamageNumbers _numbers = null!;
    private CardShowView _shows = null!;
    private FieldShocks _shocks = null!;

    public required UnitViewServices Services { get; init; }

    public required BattleSettings Settings { get; init; }

    /// <summary>
    /// Returns whether a unit on the viewer's side was dark before the fight, because the viewer couldn't move it.
    /// </summary>
    public Predicate<BattleUnit> WasDark { get; init; } = static unit => unit.IsStationary;

    public bool IsUnseen
    {
        get;
        set => field = _shows.IsUnseen = _shocks.IsUnseen = value;
    }

    /// <summary>The views of the fight's units, including those that are dying or leaving.</summary>
    public IReadOnlyList<UnitView> Units => _units;

    /// <summary>Raised when a castle was hit, with true for the opponent's castle.</summary>
    public event Action<bool>? CastleHit;

    private BattlegroundView Ground => Services.Battleground;

    private Team ViewerTeam => Ground.IsInverted ? Team.Red : Team.Blue;

    /// <summary>
    /// Creates the views for these cards, the bullets, and the effects of hits, talents and buffs, so that hardly
    /// anything has to be loaded during a fight. Returns each template when it is ready, so that the caller can spread
    /// the work over several frames.
    /// </summary>
    public IEnumerable<Template> Prepare(FightContent content, IEnumerable<Cards> cards)
    {
        _numbers.Prepare();
        foreach (var card in cards)
        {
            yield return PrepareUnit(card, SpareUnits);
            foreach (var reserved in card.ReservePrefabs)
            {
                // The card can summon these units during a fight.
                var summoned = content.Cards.Values.First(other => other.Record.Prefab == reserved.Prefab).Record;
                yield return PrepareUnit(summoned, SpareUnits * reserved.Count);
            }
        }

        foreach (var bullet in content.Bullets.Values)
        {
            yield return Make(Services.Templates.Bullet(bullet.Record.Prefab));
        }

        string[] common =
        [
            Settings.DamageEffectPrefab, Settings.DeathEffectFrontPrefab, Settings.DeathEffectBackPrefab,
            Settings.CastleDamageEffectPrefab, Settings.FxEnemyAppearNew,
        ];
        var effects = content.Talents.Values.Select(talent => talent.Record)
            .SelectMany(talent => new[] { talent.CasterFx, talent.CasterOpponentFx, talent.TargetFx, talent.TargetOpponentFx })
            .Concat(content.Buffs.Values.Select(buff => buff.Record.Conf)
                .SelectMany(buff => new[] { buff.CasterFx, buff.CasterOpponentFx, buff.TargetFx, buff.TargetOpponentFx }))
            .Concat(content.Bullets.Values.Select(bullet => bullet.Record.CustomDamageEffectPrefab))
            .Concat(Services.Shows.Cards.Values.Select(card => card.Hit));
        foreach (var path in effects.Concat(common).Distinct())
        {
            if (Services.Templates.Fx(path) is { } template)
            {
                yield return Make(template);
            }
        }

        foreach (var template in _shows.Prepare())
        {
            yield return template;
        }

        Template Make(Template template)
        {
            Services.Pool.Reserve(template, SpareEffects);
            return template;
        }
    }

    private Template PrepareUnit(Cards card, int count)
    {
        var template = Services.Templates.Unit(card.Prefab);
        Services.Pool.Reserve(template, count);
        var view = Services.Pool.Get<UnitView>(template);
        view.Init(card);
        view.ShowFace(UnitView.Face.Front);
        view.ShowFace(UnitView.Face.Back);
        for (var figures = card.SubunitsNumber; figures > 1; figures--)
        {
            view.LoadSubunitAnimations(figures - 1);
        }

        view.Release();
        return template;
    }

    /// <summary>Moves everything to its current place.</summary>
    /// <param name="share">Time to show, from 0 for the previous frame of the fight to 1 for the current one.</param>
    public void Place(float share)
    {
        for (var i = _units.Count - 1; i >= 0; i--)
        {
            if (_units[i].Unit == null)
            {
                _units.RemoveAt(i);
            }
            else
            {
                _units[i].Place(share);
                _shows.FollowRun(_units[i].Unit!);
                if (_units[i].TakeLanding() is { } landing)
                {
                    _shows.Land(_units[i].Unit!, landing);
                }
            }
        }

        _crowd.Advance(_units, Ground, Stage.Loop.Clock.Delta);
        foreach (var view in _units)
        {
            view.ShowDanger(_crowd.Confusion, Stage.Loop.Clock.Delta);
        }

        foreach (var view in _bullets)
        {
            var bullet = view.Bullet!;
            // Like units, bullets are shown up to one logic frame behind the fight.
            var behind = bullet.LogicDirection * (bullet.Conf.Speed * LogicFrames.Length * (1f - share));
            view.Place(Ground, bullet.LogicPosition - behind);
            _shows.Follow(view, bullet.LogicPosition - behind);
        }

        _numbers.Confusion = _crowd.Confusion;
        _shows.Crowding = _crowd.Crowding;
        _shows.Place(share);
        _shocks.Place();
    }

    /// <summary>
    /// Removes the numbers and the effects on the field that are still shown from the previous fight.
    /// </summary>
    public void Forget()
    {
        _numbers.Clear();
        _shows.Clear();
    }

    public void AnnounceOpening() => Ground.LockedArea.Rattle();

    public void Conceal(BattleUnit unit) => (unit.View as UnitView)?.Conceal();

    public void Appear(BattleUnit unit, bool atOnce)
    {
        if (unit.View is UnitView view)
        {
            var fx = unit.IsStationary ? Settings.FxEnemyAppearStationary : Settings.FxEnemyAppearNew;
            view.Appear(atOnce ? 0f : SharedRandom.Range(0f, LatestAppearance), fx);
        }
    }

    /// <summary>
    /// Called when the round is over. The winner's units cheer, the others leave. Mobs stay where they are.
    /// </summary>
    public void ShowEnd(Team winner)
    {
        _shows.Clear();
        foreach (var view in _units)
        {
            if (view.Unit is { Source: not UnitSource.Mob } unit && unit.Team == winner)
            {
                view.Cheer();
            }
            else
            {
                Leave(view, LeavingSeconds);
            }
        }
    }

    /// <summary>
    /// Lets all units except the mobs leave the field at the end of a round, before anything of the next preparation
    /// appears there.
    /// </summary>
    public void ShowLeaving()
    {
        var delay = MathF.Max(0f, Ground.EndLeft - ClearingSeconds);
        _units.ForEach(view => Leave(view, ClearingSeconds, delay));
    }

    IUnitView? IFightEvents.CreateView(BattleUnit unit)
    {
        var view = Services.Pool.Get<UnitView>(Services.Templates.Unit(unit.Card.Record.Prefab));
        view.Init(unit.Card.Record, unit);
        view.UniqId = unit.UniqId;
        view.StandAt(unit.LogicPosition);
        view.SetMaxHp(unit.FullHp);
        view.SetHp(unit.Hp);
        view.SetBuffFactor(unit.BuffFactor);
        view.SetMergeLevel(0);
        view.ShowSide();
        view.SetBuffCount(unit.BuffCount);
        view.PlayDefaultIdle();
        if (unit.Source == UnitSource.Squad && !view.IsOpponent && WasDark(unit))
        {
            view.Wake();
        }

        view.Place(1f);

        // A view that was released and used again since the previous frame is still in the list.
        if (!_units.Contains(view))
        {
            _units.Add(view);
        }

        return view;
    }

    void IFightEvents.RoundFightStarted()
    {
        _shows.RoundFightStarted();
        foreach (var view in _units)
        {
            view.HideBuffCount();
        }
    }

    void IFightEvents.FrameRun(int frame) => _shows.FrameRun(frame);

    void IFightEvents.UnitSpawned(BattleUnit unit)
    {
        if (unit.View is UnitView view)
        {
            view.HideBuffCount();
            if (!IsUnseen)
            {
                view.Appear(0f, Settings.FxEnemyAppearNew, falls: false);
            }
        }
    }

    void IFightEvents.UnitDamaged(in BattleUnitDamageInfo info)
    {
        if (info.Receiver is not { } receiver)
        {
            // The castle's cracks also have to follow hits that the player can't see.
            var isFoes = info.Attacker?.Team == ViewerTeam;
            CastleHit?.Invoke(isFoes);
            if (IsUnseen)
            {
                return;
            }

            _shocks.HitCastle();
            var castle = isFoes ? Ground.NexusTop : Ground.NexusBottom;
            var at = castle.Node.LocalPosition + (castle.Node.LocalScale * new Vector2(0f, 1.5f));
            _numbers.Show(castle, null, at, info.TakenDamage, isFoes ? NumberLook.DamageToFoe : NumberLook.DamageToFriend, 1.3f);
            return;
        }

        if (!IsUnseen && info.TakenDamage > 0 && receiver.View is UnitView view)
        {
            var (share, look) = ((float)info.TakenDamage / receiver.FullHp, view.IsOpponent ? NumberLook.DamageToFoe : NumberLook.DamageToFriend);
            _numbers.Show(receiver, view, default, info.TakenDamage, look, 0.8f + MathF.Min(1f, 2f * share), share);
            view.Push(info.Attacker?.View as UnitView, share);
            _shows.UnitDamaged(info);
        }
    }

    void IFightEvents.UnitHealed(in BattleUnitHealInfo info)
    {
        if (!IsUnseen && info.TakenValue > 0 && info.Target.View is UnitView view)
        {
            _numbers.Show(info.Target, view, default, info.TakenValue, NumberLook.Healing, 0.9f, (float)info.TakenValue / info.Target.FullHp);
        }
    }

    void IFightEvents.UnitDied(BattleUnit unit)
    {
        // Units that can't attack are objects. They disappear without an effect.
        if (unit.Card.Attack != AttackKind.None && unit.View is UnitView view)
        {
            var (path, color) = view.IsOpponent ? (Settings.DeathEffectFrontPrefab, FallenFoe) : (Settings.DeathEffectBackPrefab, FallenFriend);
            ShowFx(
                path, view.Node.LocalPosition, float.Lerp(1f, DeathSizeInConfusion, _crowd.Confusion),
                color: Rgba.Lerp(Rgba.White, color, _crowd.Confusion));
        }
    }

    void IFightEvents.AttackStarted(BattleUnit unit)
    {
        if (unit.View is UnitView view)
        {
            if (!IsUnseen && unit.Card.Attack == AttackKind.Melee)
            {
                view.BeginBlow();
            }

            Streams.Raise(BattleSoundEvent.AttackStart, view);
        }
    }

    void IFightEvents.AttackImpacted(BattleUnit unit)
    {
        if (unit.View is UnitView view)
        {
            view.Strike();
            _shows.Strike(unit);
            Streams.Raise(BattleSoundEvent.AttackImpact, view);
        }
    }

    void IFightEvents.BulletHit(BattleBullet bullet)
    {
        if (bullet.View is BulletView view && !Services.IsSilent)
        {
            Streams.Raise(BattleSoundEvent.BulletHit, view);
        }
    }

    void IFightEvents.TalentUsed(BattleUnit caster, TalentDef talent)
    {
        if (caster.View is UnitView view)
        {
            Streams.Raise(BattleSoundEvent.Talent, new TalentSoundData(view, talent.Record));
        }
    }

    void IFightEvents.TalentCast(BattleUnit? caster, TalentDef talent, IReadOnlyList<BattleUnit> targets) =>
        _shows.TalentCast(caster, talent, targets);

    void IFightEvents.TalentApplied(BattleUnit? caster, TalentDef talent, IReadOnlyList<BattleUnit> targets) =>
        _shows.TalentApplied(caster, talent, targets);

    void IFightEvents.UnitJumped(BattleUnit unit, Buff by)
    {
        if (!IsUnseen && unit.View is UnitView view && Services.Shows.Buffs.GetValueOrDefault(by.Card.Id) is { Throws: true } show)
        {
            view.Throw(show.Landing);
        }
    }

    void IFightEvents.BuffAdded(Buff buff)
    {
        _shows.BuffAdded(buff);
        Freeze(buff, isFrozen: true);
    }

    void IFightEvents.BuffReacted(Buff buff, BattleUnit other)
    {
        _shows.BuffReacted(buff, other);
        if (other == buff.Target && !IsUnseen && other.View is UnitView view)
        {
            view.GetUp();
        }
    }

    void IFightEvents.BuffRemoved(Buff buff)
    {
        _shows.BuffRemoved(buff);
        Freeze(buff, isFrozen: false);
    }

    void IFightEvents.UnitLeftAlone(BattleUnit unit, bool isAlone) => _shows.UnitLeftAlone(unit, isAlone);

    void IFightEvents.BulletFired(BattleBullet bullet)
    {
        var record = bullet.Conf.Record;
        var isFoes = bullet.Owner.Team != ViewerTeam;
        var view = Services.Pool.Get<BulletView>(
            Services.Templates.Bullet(isFoes && record.PrefabEnemy != "" ? record.PrefabEnemy : record.Prefab));
        view.Init(bullet, Services.Shows.Bullets.GetValueOrDefault(bullet.Conf.Id));
        bullet.View = view;
        _bullets.Add(view);
        _shows.BulletFired(bullet);
    }

    void IFightEvents.BulletLanded(BattleBullet bullet)
    {
        var fx = ShowFx(
            GetDamageFx(bullet.Owner, bullet.Conf), Ground.GetViewPosition(bullet.LogicPosition), float.Lerp(1f, HitSizeInConfusion, _crowd.Confusion));
        _shows.BulletLanded(bullet);
        if (fx != null && !Services.IsSilent)
        {
            Log.Info(string.Create(
                CultureInfo.InvariantCulture, $"Bullet {(bullet.View as BulletView)?.Node.Name} dead, FX({fx.Node.Name}) time: {fx.WaitTime}"));
        }
    }

    void IFightEvents.BulletRemoved(BattleBullet bullet)
    {
        _shows.BulletRemoved(bullet);
        if (bullet.View is BulletView view)
        {
            bullet.View = null;
            _bullets.Remove(view);
            view.Release();
        }
    }

    void IFightEvents.UnitHitFx(BattleUnit attacker, BattleUnit victim)
    {
        if (victim.View is UnitView view)
        {
            // The effect is above both units, but doesn't hide the bar of the nearer one.
            var order = int.Max(view.ShownOrder, (attacker.View as UnitView)?.ShownOrder ?? 0) + 1;
            var size = float.Lerp(float.Lerp(HitSize, HitSizeInCrowd, _crowd.Crowding), HitSizeInConfusion, _crowd.Confusion);
            ShowFx(GetDamageFx(attacker, attacker.Card.Bullet), view.Node.LocalPosition, size, SortingLayer.Units, order);
        }
    }

    void IFightEvents.CastleHitFx(BattleUnit attacker, int logicCol)
    {
        if (IsUnseen)
        {
            return;
        }

        // Each column strikes the castle's wall beyond its own last cell.
        var isFoes = attacker.Team == ViewerTeam;
        var (rows, cols) = (Ground.Geometry.Rows, Ground.Geometry.Cols);
        var cell = Ground.GetNormalViewPosition(isFoes ? rows - 1 : 0, Ground.IsInverted ? cols - 1 - logicCol : logicCol);
        var outwards = new Vector2(0f, isFoes ? Ground.SlotHeight : -Ground.SlotHeight);
        Show(GetDamageFx(attacker, attacker.Card.Bullet), 0.5f, isFoes ? 180f : 0f);
        Show(Settings.CastleDamageEffectPrefab, 1f, isFoes ? 0f : 180f);

        void Show(string path, float cells, float degrees)
        {
            if (Services.Templates.Fx(path) is { } template)
            {
                Services.ShowTurnedFx(template, cell + (cells * outwards), degrees);
            }
        }
    }

    void IFightEvents.PlaceFx(in FxPaths fx, BattleUnit side, BattleUnit at) =>
        ShowFx(at, side.Team == ViewerTeam ? fx.Ally : fx.Enemy);

    protected override void Awake()
    {
        _numbers = new Node("Numbers", Node).Add(new DamageNumbers { Layer = SortingLayer.Effects, Order = 1000 });
        _shows = new Node("Shows", Node).Add(new CardShowView(Services));
        _shocks = Node.Add(new FieldShocks(Services, Settings));
        _shows.Shaken += _shocks.Shake;
    }

    /// <summary>Lets a unit fade from the field. Mobs stay, because they are there in the next round, too.</summary>
    private static void Leave(UnitView view, float seconds, float delay = 0f)
    {
        if (view.Unit is not { Source: UnitSource.Mob })
        {
            view.FadeOut(seconds, delay);
        }
    }

    private void Freeze(Buff buff, bool isFrozen)
    {
        if (buff.Target.View is UnitView view && Services.Shows.Buffs.GetValueOrDefault(buff.Card.Id) is { Freezes: true })
        {
            view.Freeze(isFrozen);
        }
    }

    /// <summary>Returns the effect of a hit. Some bullets and cards have their own.</summary>
    private string GetDamageFx(BattleUnit attacker, BulletDef? bullet) =>
        bullet?.Record.CustomDamageEffectPrefab is { Length: > 0 } ofBullet ? ofBullet
        : Services.Shows.Of(attacker.Card.Record).Hit is { Length: > 0 } ofCard ? ofCard
        : Settings.DamageEffectPrefab;

    private void ShowFx(BattleUnit unit, string path)
    {
        if (unit.View is UnitView view)
        {
            ShowFx(path, view.Node.LocalPosition);
        }
    }

    /// <summary>Returns the effect, or null if it isn't shown.</summary>
    private FxCacheObserver? ShowFx(
        string path, Vector2 ground, float size = 1f, SortingLayer layer = SortingLayer.Effects, int order = 0, Rgba? color = null)
    {
        return !IsUnseen && Services.Templates.Fx(path) is { } template
            ? Services.ShowFx(template, ground, size, layer, order, color)
            : null;
    }
}
