using System.Numerics;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Simulation;
using Kesh.Simulation.Buffs;
using Kesh.Simulation.Bullets;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.View.Shows;

/// <summary>
/// Shows on the field what <see cref="CardShows"/> says about the talents, buffs and bullets of a fight. Call
/// <see cref="Place"/> in each displayed frame.
/// </summary>
public sealed partial class CardShowView(UnitViewServices services) : Component, IFightEvents
{
    private const int SpareAreas = 6;
    private const int SpareTrails = 50;
    private const int SpareThings = 10;

    /// <summary>Size of effects and flying things in a crowd, relative to their usual size.</summary>
    private const float SizeInCrowd = 0.7f;

    /// <summary>Distance that a running unit covers between two parts of its trail, in cells.</summary>
    private const float RunTrailDistance = 0.45f;

    /// <summary>Half the width of a number of normal size, in world units.</summary>
    private const float HalfNumber = 0.36f;

    /// <summary>Distance from a number to the middle of an effect beside it, in world units before scaling.</summary>
    private const float BesideNumber = 0.38f;

    /// <summary>How far numbers rise while an effect beside them is visible, in world units.</summary>
    private const float RiseOfNumbers = 0.2f;

    private readonly GroundAreas _ground = new(services);
    private readonly FlyingThings _things = new(services);
    private readonly BattleUnit[] _other = new BattleUnit[1];
    private Node _soundPlace = null!;
    private int _frame;
    private float _time;

    /// <summary>Raised with the strength of a shock that shakes the field.</summary>
    public event Action<float>? Shaken;

    /// <summary>Whether nothing new appears, because the current part of the fight isn't shown.</summary>
    public bool IsUnseen { get; set; }

    /// <summary>How crowded the field is, from 0 for a few units to 1 for many.</summary>
    public float Crowding { get; set; }

    private CardShows Shows => services.Shows;

    private float Size => float.Lerp(1f, SizeInCrowd, Crowding);

    /// <summary>
    /// Creates the views, so that nothing has to be loaded during a fight. Returns each template when it is ready.
    /// </summary>
    public IEnumerable<Template> Prepare()
    {
        var moments = Shows.Talents.Values
            .Concat(Shows.Buffs.Values.SelectMany(static buff => new[] { buff.Start, buff.Reaction, buff.End, buff.Landing, buff.Loss }))
            .Concat(Shows.Bullets.Values.Select(static bullet => bullet.Landing))
            .Concat(Shows.Cards.Values.SelectMany(static card => new[] { card.Blow, card.Bounce }))
            .Append(Shows.Arrival).OfType<MomentShow>().ToList();
        var areas = moments.Select(static moment => moment.Ground)
            .Concat(Shows.Buffs.Values.Select(static buff => buff.Tunnel))
            .Concat(Shows.Bullets.Values.Select(static bullet => bullet.Aim))
            .Concat(Shows.Cards.Values.Select(static card => card.RunTrail));
        return Make(areas.Select(static area => area?.Picture), services.Templates.Area, SpareAreas)
            .Concat(Make(Shows.Bullets.Values.Select(static bullet => bullet.Trail?.Picture), services.Templates.Area, SpareTrails))
            .Concat(Make(moments.Select(static moment => moment.Flight?.Picture), services.Templates.Thing, SpareThings))
            .Concat(Make(moments.Select(static moment => moment.Effect?.Picture), path => services.Templates.Fx(path)!, SpareAreas))
            .Concat(Make(
                Shows.Cards.Values.Select(static card => card.Alone == "" ? null : card.Alone), path => services.Templates.Fx(path)!, SpareAreas));
    }

    public void Clear()
    {
        _ground.Clear();
        _things.Clear();
    }

    /// <summary>Moves everything to its current place.</summary>
    /// <param name="share">Time to show, from 0 for the previous frame of the fight to 1 for the current one.</param>
    public void Place(float share)
    {
        // Use the time of the fight, so that flying things land in the right frame. While the fight stands still, they
        // continue by the clock.
        var time = (_frame + share) * LogicFrames.Length;
        var seconds = time > _time ? time - _time : Stage.Loop.Clock.Delta;
        _time = time;
        _ground.Place(seconds);
        _things.Place(seconds, Size);
    }

    /// <summary>Leaves a trail behind a flying bullet.</summary>
    public void Follow(BulletView view, LogicPoint at)
    {
        if (!IsUnseen && view.Show is { Trail: { } trail } show
            && MathF.Abs(at.Y - view.TrailEnd.Y) >= show.TrailDistance * services.Battleground.Geometry.SlotHeight)
        {
            view.TrailEnd = at;
            _ground.Show(trail, at);
        }
    }

    /// <summary>Leaves a trail behind a running unit.</summary>
    public void FollowRun(BattleUnit unit)
    {
        if (unit.IsRunning && unit.View is UnitView view && Shows.Of(unit.Card.Record).RunTrail is { } trail && !IsUnseen
            && MathF.Abs(unit.LogicPosition.Y - view.TrailEnd.Y) >= RunTrailDistance * services.Battleground.Geometry.SlotHeight)
        {
            view.TrailEnd = unit.LogicPosition;
            _ground.Show(trail, unit.LogicPosition, aside: view.Aside);
        }
    }

    public void RoundFightStarted() => (_frame, _time) = (0, 0f);

    public void FrameRun(int frame)
    {
        // If the game has stood still, many frames of the fight run before the next call of Place.
        _frame = frame;
        _ground.Unplaced = _things.Unplaced = MathF.Max(0f, (frame * LogicFrames.Length) - _time);
    }

    public void TalentCast(BattleUnit? caster, TalentDef talent, IReadOnlyList<BattleUnit> targets)
    {
        if (!IsUnseen && caster != null && Shows.Talents.GetValueOrDefault(talent.Id)?.Flight is { } flight)
        {
            for (var i = 0; i < targets.Count; i++)
            {
                _things.Send(flight, caster, targets[i], talent.ApplyDelayFrames * LogicFrames.Length);
            }
        }
    }

    public void TalentApplied(BattleUnit? caster, TalentDef talent, IReadOnlyList<BattleUnit> targets)
    {
        ShowLosses(talent, targets);
        if (caster != null && Shows.Talents.GetValueOrDefault(talent.Id) is { } show)
        {
            Show(show, caster.LogicPosition, targets, FindAside(caster));
        }
    }

    /// <summary>Called when a unit strikes or fires.</summary>
    public void Strike(BattleUnit unit) => Show(Shows.Of(unit.Card.Record).Blow, unit, unit);

    /// <summary>Called when a unit has landed that was thrown or has fallen onto the field.</summary>
    public void Land(BattleUnit unit, MomentShow show) => Show(show, unit, unit);

    public void BuffAdded(Buff buff)
    {
        if (Shows.Buffs.GetValueOrDefault(buff.Card.Id) is not { } show)
        {
            return;
        }

        if (buff.Target.View is UnitView view && Rgba.TryParse(show.Tint, out var tint))
        {
            view.AddTint(buff, tint);
        }

        Show(show.Start, buff.Target, buff.Target);
        Sway(buff.Target);
        if (show.Tunnel is { } tunnel)
        {
            var field = services.Battleground.Geometry;
            var seconds = buff.Card.Record.Conf.DeactivationAsByDuration?.Duration ?? 1f;
            Dig(buff.Target, isDigging: true);
            _ground.Show(
                tunnel, buff.Target.LogicPosition, field.GetLogicPosition(buff.Target.LogicCoords.ReflectRow(field)), seconds, buff);
        }
    }

    public void BuffReacted(Buff buff, BattleUnit other) =>
        Show(Shows.Buffs.GetValueOrDefault(buff.Card.Id)?.Reaction, buff.Target, other);

    public void BuffRemoved(Buff buff)
    {
        if (Shows.Buffs.GetValueOrDefault(buff.Card.Id) is { } show)
        {
            _ground.End(buff);
            (buff.Target.View as UnitView)?.RemoveTint(buff);
            Sway(buff.Target);
            if (show.Tunnel != null)
            {
                Dig(buff.Target, isDigging: false);
            }

            if (buff.Target.Hp > 0 && !buff.IsCutShort)
            {
                Show(show.End, buff.Target, buff.Target.AttackTarget);
            }
        }
    }

    public void UnitLeftAlone(BattleUnit unit, bool isAlone)
    {
        var show = Shows.Of(unit.Card.Record);
        if (unit.View is UnitView view && isAlone)
        {
            view.AddFx(services.Templates.Fx(show.Alone), show, float.NaN);
            Play(show.AloneSound, unit.LogicPosition);
        }
        else
        {
            (unit.View as UnitView)?.RemoveFx(show);
        }
    }

    public void BulletFired(BattleBullet bullet)
    {
        if (bullet.LogicDestinationY is { } y && Shows.Bullets.GetValueOrDefault(bullet.Conf.Id)?.Aim is { } aim)
        {
            _ground.Show(aim, bullet.LogicPosition with { Y = y }, bullet);
        }
    }

    public void BulletLanded(BattleBullet bullet)
    {
        if (Shows.Bullets.GetValueOrDefault(bullet.Conf.Id)?.Landing is { } landing)
        {
            Show(landing, bullet.LogicPosition, []);
        }
    }

    public void BulletRemoved(BattleBullet bullet) => _ground.End(bullet);

    protected override void Awake()
    {
        Node.Add(_ground);
        Node.Add(_things);
        _soundPlace = new Node("Sound", Node);
    }

    /// <param name="other">The only target; null if there is none.</param>
    private void Show(MomentShow? show, BattleUnit unit, BattleUnit? other)
    {
        if (show == null || IsUnseen)
        {
            return;
        }

        if (other != null)
        {
            _other[0] = other;
        }

        Show(show, unit.LogicPosition, other == null ? [] : _other, FindAside(unit));
        if (show.Flight != null && other != null)
        {
            _things.Send(show.Flight, unit, other, 0f);
        }
    }

    /// <param name="aside">How far the unit at this place is drawn from it.</param>
    private void Show(MomentShow show, LogicPoint at, IReadOnlyList<BattleUnit> targets, Vector2 aside = default)
    {
        if (IsUnseen)
        {
            return;
        }

        Play(show.Sound, at);
        if (show.Shake > 0f)
        {
            Shaken?.Invoke(show.Shake);
        }

        if (show.Ground is { OnTargets: false } ground)
        {
            _ground.Show(ground, at, aside: aside);
        }

        if (show.Effect is { OnTargets: false, BesideNumbers: false } effect)
        {
            ShowEffect(effect, at, aside);
        }

        for (var i = 0; i < targets.Count; i++)
        {
            if (show.Ground is { OnTargets: true } below)
            {
                _ground.Show(below, targets[i].LogicPosition, aside: FindAside(targets[i]));
            }

            if (show.Effect is { BesideNumbers: true } beside)
            {
                ShowBesideNumber(beside, targets[i]);
            }
            else if (show.Effect is { OnTargets: true } above)
            {
                ShowEffect(above, targets[i].LogicPosition, FindAside(targets[i]));
            }
        }
    }

    private void Play(string sound, LogicPoint at)
    {
        if (sound != "" && !IsUnseen && !services.IsSilent)
        {
            _soundPlace.LocalPosition = services.Battleground.GetViewPosition(at);
            Streams.Raise(BattleSoundEvent.Moment, new MomentSoundData(sound, _soundPlace));
        }
    }

    private static void Dig(BattleUnit unit, bool isDigging)
    {
        if (unit.View is UnitView view)
        {
            view.IsDigging = isDigging;
        }
    }

    /// <summary>Returns how far the unit is drawn from its place.</summary>
    private static Vector2 FindAside(BattleUnit unit) => (unit.View as UnitView)?.Aside ?? Vector2.Zero;

    private void ShowEffect(EffectShow show, LogicPoint at, Vector2 aside) =>
        services.ShowFx(services.Templates.Fx(show.Picture)!, services.Battleground.GetViewPosition(at) + aside, show.Size * Size);

    /// <summary>Shows an effect beside the unit's number, on the side away from its enemy.</summary>
    private void ShowBesideNumber(EffectShow show, BattleUnit unit)
    {
        if (unit.View is UnitView view)
        {
            var side = (HalfNumber + (BesideNumber * view.Node.LocalScale.Y)) * (view.IsOpponent ? 1f : -1f);
            services.ShowFx(services.Templates.Fx(show.Picture)!, DamageNumbers.PlaceOn(view) + new Vector2(side, RiseOfNumbers), show.Size * Size);
        }
    }

    private IEnumerable<Template> Make(IEnumerable<string?> pictures, Func<string, Template> find, int count)
    {
        foreach (var picture in pictures.OfType<string>().Distinct())
        {
            var template = find(picture);
            services.Pool.Reserve(template, count);
            yield return template;
        }
    }
}
