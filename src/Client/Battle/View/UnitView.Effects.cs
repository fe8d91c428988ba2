using System.Numerics;
using Kesh.Client.Foundation.Pools;
using Kesh.Content.Battle;
using Kesh.Core.Events;
using Kesh.Engine.Clips;
using Kesh.Engine.Drawing;
using Kesh.Engine.Scenes;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;

namespace Kesh.Client.Battle.View;

/// <content>
/// Hits, death, fading and visual effects. When the view returns to the pool, only visual effects with a time limit
/// continue to their end.
/// </content>
public sealed partial class UnitView
{
    /// <summary>Minimum time between two hits that are shown, in seconds.</summary>
    private const float FlashPause = 0.6f;
    private const string HurtAnimationName = "hurt";
    private const float StationaryPhase = 0.3f;
    private const float GhostlyPhase = 0.5f;
    private const float GhostlyAlpha = 0.8f;
    private const float DeathFill = 0.5f;

    /// <summary>Height of the unit for which effects are drawn, in world units before scaling.</summary>
    private const float DrawnHeight = 1.5f;

    private static readonly Rgba StationaryColor = new(0x3a, 0x2a, 0x60);
    private static readonly Rgba GhostlyColor = new(0xad, 0xf5, 0xff);

    /// <summary>Share of white in the unit's colours after a hit, by the time since the hit in seconds.</summary>
    private static readonly Curve DamageEffectCurve = Curve.Parse("0:0.5 0.03:0.5 0.12:0");

    private readonly Stack<FxInstance> _spareFx = new();
    private float _flash = float.PositiveInfinity;
    private Change _change;
    private float _changed;
    private float _changeLength;
    private float _fxFadeValue = 1f;
    private float _fxFadeTo = 1f;
    private float _fxFadeSpeed;
    private float _fxFadeInAfter;
    private float _fxFadeInSeconds;
    private float _depthScale = 1f;
    private bool _isGhostly;

    /// <summary>Opacity of the figure together with its ring, bars and marks.</summary>
    private float _opacity = 1f;

    private enum Change
    {
        None,
        Death,
        FadeIn,
        FadeOut,

        /// <summary>The figure leaps away, and everything that belongs to the unit becomes transparent.</summary>
        Leave,

        /// <summary>The darkened unit becomes bright again.</summary>
        Wake,
    }

    public Rgba DamageEffectColor { get; init; } = Rgba.White;

    public Rgba DeathEffectColor { get; init; } = Rgba.White;

    public List<FxInstance> FxInstances { get; } = [];

    private float DeathLength => MathF.Max(0.1f, Front.GetDuration("death"));

    public void SetAlpha(float alpha) => SetMaterial(alpha, null, null);

    public void SetFillColor(Rgba color) => SetMaterial(null, color, null);

    public void SetFillPhase(float phase) => SetMaterial(null, null, phase);

    /// <summary>Shows whether the player can move the unit. If they can't, the unit is darker.</summary>
    public void SetIsMovable(bool isMovable)
    {
        IsMovable = isMovable;
        ShowMaterial();
    }

    public void SetGhostlyEnabled(bool enabled)
    {
        _isGhostly = enabled;
        ShowMaterial();
    }

    public void PlayDamageEffect()
    {
        if (State != Presence.Standing)
        {
            return;
        }

        // During many quick hits the unit would stay white and keep shaking, so only some of them are shown.
        if (_flash > FlashPause)
        {
            _flash = 0f;
            SetFillColor(DamageEffectColor);
            if (!_isFrozen)
            {
                // The animation of a hit plays on top of the current one, so that it neither interrupts nor delays
                // others.
                MainAnimation?.PlayOver(HurtAnimationName);
            }
        }

        Streams.Raise(BattleSoundEvent.Hit, this);
    }

    public void PlayDeath()
    {
        if (State != Presence.Standing)
        {
            return;
        }

        State = Presence.Falling;
        _flash = float.PositiveInfinity;
        _from = _to;
        _motion.CancelBlow();
        _animations.Clear();
        MainAnimation?.Play("death", loop: false);
        HideMarks();
        ClearFx();
        Begin(Change.Death, DeathLength);
        SetFillColor(DeathEffectColor);
        Streams.Raise(BattleSoundEvent.Death, this);
    }

    public void PlayFadeOut() => Begin(Change.FadeOut, DeathLength);

    public void PlayFadeIn() => Begin(Change.FadeIn, DeathLength);

    /// <summary>
    /// Lets the unit leap away and fade out. The caller has to release the view, at the earliest right after this call.
    /// Does nothing if the unit is already dying or leaving.
    /// </summary>
    /// <param name="delay">Time until the unit starts to leave, in seconds.</param>
    public void FadeOut(float duration, float delay = 0f)
    {
        if (State != Presence.Standing)
        {
            return;
        }

        State = Presence.Leaving;
        ClearFx();
        Begin(Change.Leave, duration, delay);
    }

    /// <summary>
    /// Called when a fight begins with a unit that the player couldn't move. It was darker during the preparation, and
    /// now becomes bright again.
    /// </summary>
    public void Wake()
    {
        Shade(StationaryPhase);
        Begin(Change.Wake, ResizeSeconds);
    }

    public void FadeFx(float outSeconds, float inSeconds)
    {
        PlayFxFade(0f, outSeconds);
        _fxFadeInAfter = outSeconds > 0f ? outSeconds : DeathLength;
        _fxFadeInSeconds = inSeconds;
    }

    public void PlayFxFadeIn(float duration) => PlayFxFade(1f, duration);

    public void PlayFxFadeOut(float duration) => PlayFxFade(0f, duration);

    public void AddFx(in FxPaths fx, object owner, float seconds) =>
        AddFx(_services.Templates.Fx(IsOpponent ? fx.Enemy : fx.Ally), owner, seconds);

    /// <param name="seconds">
    /// Time for which the effect is shown. If it is 0 or less, the effect plays to its own end. If it is NaN, the
    /// effect stays until it is removed.
    /// </param>
    public void AddFx(Template? template, object owner, float seconds)
    {
        if (template == null)
        {
            return;
        }

        foreach (var known in FxInstances)
        {
            if (known.Template == template && !known.IsOver)
            {
                var hadLimit = known.Timer >= 0f;
                known.Timer = float.IsNaN(seconds) ? -1f
                    : seconds <= 0f ? known.Fx.WaitTime
                    : MathF.Max(known.Timer, seconds);
                known.Fx.WaitTime = known.Timer;

                // From now on, the effect stays until its owners remove it. Forget the earlier owners, because they set
                // a time limit and never remove it.
                var hasLimit = known.Timer >= 0f;
                if (hadLimit && !hasLimit)
                {
                    known.Owners.Clear();
                }

                if ((hasLimit || float.IsNaN(seconds)) && !known.Owners.Contains(owner))
                {
                    known.Owners.Add(owner);
                }

                return;
            }
        }

        var added = _spareFx.TryPop(out var spare) ? spare : new FxInstance();
        added.Template = template;
        added.IsAtHead = BattleTemplates.IsAtHead(template);
        added.Show(_services.Pool.GetFxObserver(template));

        // The pooled effect may have been turned before.
        added.Fx.Node.LocalRotation = 0f;
        added.Owners.Add(owner);
        added.Fx.WaitTime = added.Timer = float.IsNaN(seconds) ? -1f : seconds <= 0f ? added.Fx.WaitTime : seconds;
        FxInstances.Add(added);
        SetFxOrder(added);
        PlaceFx(added);
    }

    public void RemoveFx(object owner)
    {
        for (var i = FxInstances.Count - 1; i >= 0; i--)
        {
            var fx = FxInstances[i];
            if (fx.Owners.Remove(owner) && fx.Owners.Count == 0)
            {
                Drop(i);
            }
        }
    }

    /// <summary>
    /// Called in each frame of the fight. Stores the unit's new position, advances its animations and counts down the
    /// time of its effects.
    /// </summary>
    public void UpdateFx()
    {
        if (Unit != null)
        {
            (_from, _to) = (_to, Unit.LogicPosition);
            _animations.Tick();
        }

        for (var i = FxInstances.Count - 1; i >= 0; i--)
        {
            var fx = FxInstances[i];
            if (fx.Timer > 0f)
            {
                fx.Timer -= LogicFrames.Length;
                if (fx.Timer <= 0f)
                {
                    Drop(i);
                }
            }
        }
    }

    public void ClearFx()
    {
        Freeze(false);
        ClearTints();
        Sway(0f, 0f);
        IsDigging = false;
        for (var i = FxInstances.Count - 1; i >= 0; i--)
        {
            var fx = FxInstances[i];
            if (fx.Timer <= 0f && !fx.IsOver)
            {
                fx.Fx.Release();
            }

            Forget(i);
        }
    }

    void IDrawScope.Apply(ref DrawScope scope) => scope.Alpha *= _growsAfter > 0f ? 0f : _opacity;

    private void Show(float opacity)
    {
        _opacity = opacity;
        Node.MarkChanged();
    }

    private void HideMarks()
    {
        HpBar.Node.ActiveSelf = false;
        BuffCountLabel.Node.ActiveSelf = false;
        Ring.Node.ActiveSelf = Sun.Node.ActiveSelf = false;
    }

    private void Drop(int index)
    {
        var fx = FxInstances[index];
        if (!fx.IsOver)
        {
            fx.Fx.Disappear();
        }

        Forget(index);
    }

    private void Forget(int index)
    {
        var fx = FxInstances[index];
        FxInstances.RemoveAt(index);
        fx.Owners.Clear();
        if (!fx.IsOver)
        {
            // Remove the callback, because the effect may end after this object has been reused for another one.
            fx.Fx.SetOnDisableAction(null);
        }

        _spareFx.Push(fx);
    }

    private void SetFxOrder(FxInstance fx)
    {
        if (fx.Fx.Node.GetInChildren<Renderer>() is { } renderer)
        {
            renderer.Layer = SortingLayer.Units;
            renderer.Order = ShownOrder + AdditionalLabelOrder;
            renderer.Color = Rgba.White;
        }
    }

    private void PlaceAllFx()
    {
        for (var i = FxInstances.Count - 1; i >= 0; i--)
        {
            if (FxInstances[i].IsOver)
            {
                Forget(i);
            }
            else
            {
                PlaceFx(FxInstances[i]);
            }
        }
    }

    private void PlaceFx(FxInstance fx)
    {
        // Domes and flames stay around the figure while it leaps.
        var lift = new Vector2(0f, fx.IsAtHead ? Height - DrawnHeight : 0f);
        fx.Fx.Node.LocalPosition = Node.LocalPosition + ((_motion.Offset + lift) * Node.LocalScale);
        fx.Fx.Node.LocalScale = MaxScale * (_growsAfter > 0f ? 0f : _fxFadeValue * _depthScale);
    }

    private void PlayFxFade(float to, float seconds)
    {
        _fxFadeTo = to;
        _fxFadeSpeed = MathF.Abs(to - _fxFadeValue) / (seconds > 0f ? seconds : DeathLength);
        _fxFadeInAfter = 0f;
    }

    private void Begin(Change change, float seconds, float delay = 0f)
    {
        _change = change;
        _changed = -delay;
        _changeLength = seconds;
    }

    private void ResetEffects()
    {
        _flash = float.PositiveInfinity;
        _change = Change.None;
        Show(1f);
        _fxFadeValue = _fxFadeTo = 1f;
        _fxFadeInAfter = 0f;
        _isGhostly = false;
        _levelUpLeft = 0f;
        Ring.Node.ActiveSelf = true;
        Sun.Node.ActiveSelf = Card?.Rarity?.RarityValue == CardRarity.RarityId.Legend;
        Node.LocalScale = MaxScale * _depthScale;
        ShowMaterial();
    }

    private void AdvanceEffects(float seconds)
    {
        if (_levelUpLeft > 0f && (_levelUpLeft -= seconds) <= 0f)
        {
            LevelUpAnimation.Node.ActiveSelf = false;
        }

        var isFlashing = _flash <= DamageEffectCurve.Length;
        _flash += seconds;
        if (isFlashing)
        {
            SetFillPhase(DamageEffectCurve.At(_flash));
            if (_flash > DamageEffectCurve.Length)
            {
                ShowMaterial();
            }
        }

        if (_fxFadeInAfter > 0f && (_fxFadeInAfter -= seconds) <= 0f)
        {
            PlayFxFade(1f, _fxFadeInSeconds);
        }

        if (_fxFadeValue != _fxFadeTo)
        {
            var step = _fxFadeSpeed * seconds;
            _fxFadeValue = _fxFadeTo > _fxFadeValue
                ? MathF.Min(_fxFadeTo, _fxFadeValue + step)
                : MathF.Max(_fxFadeTo, _fxFadeValue - step);
        }

        if (_change != Change.None)
        {
            AdvanceChange(seconds);
        }

        PlaceAllFx();
    }

    private void AdvanceChange(float seconds)
    {
        _changed += seconds;
        if (_changed < 0f)
        {
            return;
        }

        var share = _changeLength > 0f ? MathF.Min(_changed / _changeLength, 1f) : 1f;
        switch (_change)
        {
            case Change.Death:
                SetFillPhase(share * DeathFill);
                return;
            case Change.Leave:
                _motion.Leave(share);
                Show(MathF.Min(1f, 2f * (1f - share)));
                break;
            case Change.Wake:
                Shade(StationaryPhase * (1f - share));
                break;
            default:
                var size = _change == Change.FadeIn ? share : 1f - share;
                _fxFadeValue = _fxFadeTo = size;
                SetMaterial(1f, DeathEffectColor, 1f - size);
                Node.LocalScale = MaxScale * (size * _depthScale);
                break;
        }

        if (share >= 1f)
        {
            // A unit that has faded out stays invisible until it fades in again.
            var isBack = _change is Change.FadeIn or Change.Wake;
            _change = Change.None;
            if (_isReleased)
            {
                Release();
            }
            else if (isBack)
            {
                ShowMaterial();
            }
        }
    }

    /// <summary>Gives the unit the colours that it has while nothing happens to it.</summary>
    private void ShowMaterial()
    {
        if (_isGhostly)
        {
            SetMaterial(GhostlyAlpha, GhostlyColor, GhostlyPhase);
        }
        else
        {
            Shade(IsMovable ? 0f : StationaryPhase);
        }
    }

    /// <summary>Darkens one of the player's own units together with its outline.</summary>
    /// <param name="phase">0 leaves all colours as they are.</param>
    private void Shade(float phase)
    {
        SetMaterial(1f, StationaryColor, phase);
        Back.RimColor = Rgba.Lerp(RimOwn, StationaryColor, phase);
    }

    private void SetMaterial(float? alpha, Rgba? color, float? phase)
    {
        if (Renderer is { } shown)
        {
            shown.Opacity = alpha ?? shown.Opacity;
            shown.FillColor = color ?? shown.FillColor;
            shown.FillPhase = phase ?? shown.FillPhase;
        }
    }
}
