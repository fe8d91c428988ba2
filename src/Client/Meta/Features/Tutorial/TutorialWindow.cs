using System.Globalization;
using System.Numerics;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.Tutorial;

/// <summary>
/// Shows new players what to do, with a bubble, a hand, and a shadow around the important UI elements. Hides while the
/// window with these elements isn't in front.
/// </summary>
[UiScreen(ScreenType.TutorialDialog)]
public sealed class TutorialWindow : Window, ILateUpdated
{
    private const float SlideSeconds = 1f;
    private const float TapSeconds = 0.8f;

    /// <summary>Time in which the window, its shadow or its hand fades in or out, in seconds.</summary>
    private const float FadeSeconds = 0.2f;

    /// <summary>
    /// Time in which the hand and the light around marked elements disappear after the window has closed, in seconds.
    /// The elements themselves often disappear then, too.
    /// </summary>
    private const float MarkFadeSeconds = 0.1f;

    /// <summary>
    /// Time for which the window stays after it has closed, in seconds. Often, the next dialog opens two frames later.
    /// </summary>
    private const float StaySeconds = 0.05f;

    /// <summary>
    /// Maximum time that counts for fading in one frame, in seconds. After a long frame, the shadow would appear at
    /// once.
    /// </summary>
    private const float LongestStep = 1f / 30f;

    /// <summary>
    /// Distance from its first position at which a pressed pointer counts as dragging, in points. The game's own drags
    /// start there, too.
    /// </summary>
    private const float DragDistance = 10f;

    private const float OffMiddle = 0.25f;

    /// <summary>Time without movement after which the hand's target counts as resting, in seconds.</summary>
    private const double RestSeconds = 0.3;

    /// <summary>
    /// Time without movement after which a button that had to fall or slide into its place has arrived, in seconds.
    /// </summary>
    private const double ArrivalSeconds = 0.05;

    /// <summary>
    /// Time for which the shadow and the hand stay hidden after a drag, in seconds. After a correct drop, the next
    /// dialog opens within this time. Without the delay, the old dialog's shadow would cover half of the placed unit.
    /// </summary>
    private const double AfterDragSeconds = 0.7;

    /// <summary>Distance between a marked element and the outer edge of the frame around it, in canvas units.</summary>
    private const float Room = 6f;

    /// <summary>Distance that the bubble keeps from marked elements if there is room, in canvas units.</summary>
    private const float BubbleGap = 16f;

    /// <summary>
    /// Distance by which the shadow reaches under the frame around a marked element, in canvas units. Otherwise, there
    /// would be light gaps at the frame's round corners.
    /// </summary>
    private const float MarkEdge = 6f;

    /// <summary>
    /// The windows that leave the bar with the tabs visible. If one of them is in front, the bar counts as being in
    /// front, too.
    /// </summary>
    private static readonly ScreenType[] Tabs = [ScreenType.Base, ScreenType.Home, ScreenType.Deck, ScreenType.Bank];

    /// <summary>Areas of the marked elements, in window pixels.</summary>
    private readonly List<Box> _marks = [];

    private TutorialWindowContext _ctx = null!;
    private TutorialShadow _shadow = null!;
    private UiRect[] _holes = [];
    private UiRect[] _blockers = [];
    private Node _hand = null!;
    private AlphaGroup _handLook = null!;

    /// <summary>A circle that grows where the hand taps.</summary>
    private Node _circle = null!;
    private UiRect _arrow = null!;
    private UiRect _bubble = null!;

    /// <summary>
    /// The bubble's original position. The bubble moves away from it if it would cover a marked element or the hand
    /// there.
    /// </summary>
    private Vector2 _bubblePlace;
    private bool _isCovered;

    /// <summary>
    /// Whether the hand's button is still moving into its place, like a chest that falls. Dialogs that block touches
    /// don't wait for this, because the player could touch something else meanwhile.
    /// </summary>
    private bool _isAwaiting;

    /// <summary>Latest position of the hand's button, and since when it has been there.</summary>
    private (Vector2 Place, double Since) _target;
    private double _openedAt;
    private float _closedFor;

    /// <summary>Opacity of the window, which fades in and out.</summary>
    private float _opacity;
    private (Vector2 From, Vector2 To) _way;
    private double _restsSince;

    /// <summary>When the shadow and the hand may appear again after a drag, by the clock's real time.</summary>
    private double _hidesUntil;

    /// <summary>Where the current press began, in window pixels; null if the player presses nothing.</summary>
    private Vector2? _pressedAt;
    private bool _isPointing;

    /// <summary>Position of the hand in window pixels; null while it isn't visible.</summary>
    public Vector2? PointsAt => IsOpened && !IsHidden && _isPointing ? _hand.WorldPosition : null;

    /// <summary>Whether the window is in front. The tutorial's own window doesn't count.</summary>
    public static bool IsOnTop(ScreenType screen)
    {
        var top = (UIController.GetOpenedScreens() ?? []).FindLast(static opened => opened != ScreenType.TutorialDialog);
        return top == screen || (screen == ScreenType.Base && Tabs.Contains(top));
    }

    public override bool Dissolves => false;

    private DialogProperties Dialog => _ctx.DialogInfo.Properties;

    /// <summary>Whether another window has opened, or the hand's button has disappeared.</summary>
    private bool IsOutdated => _isCovered || _ctx.HandPosition is { Node.IsActive: false };

    /// <summary>Whether to hide, because the dialog is outdated or the hand's button hasn't arrived yet.</summary>
    private bool IsHidden => IsOutdated || _isAwaiting;

    private bool IsSliding => Dialog.HandType is HandType.AnimateFromCellToCell or HandType.AnimateFromDeckToCell;

    private float Scale => Node.WorldScale.X;

    private AlphaGroup Look => field ??= Node.GetOrAdd<AlphaGroup>();

    /// <summary>
    /// Whether the player is dragging something. A long press isn't a drag until the pointer has moved.
    /// </summary>
    private bool IsDragging => Stage.Pointers.Touch is { Phase: TouchPhase.Moved } touch
        && Vector2.Distance(touch.Position, _pressedAt ?? touch.Position) >= DragDistance * Stage.PixelsPerPoint;

    public void LateUpdate()
    {
        _closedFor = IsOpened ? 0f : _closedFor + Stage.Loop.Clock.RealDelta;
        if (IsOpened || _closedFor >= StaySeconds)
        {
            _opacity = Fade(_opacity, IsOpened && !IsHidden);
        }

        if (!IsOpened && ScreenType.LoadingSplashScreen.IsOpened())
        {
            // Otherwise, the shadow would darken the loading picture for a frame.
            _opacity = 0f;
        }

        Look.Alpha = _opacity;
        if (IsOpened && (!IsOutdated || _opacity <= 0f))
        {
            Follow();
        }
        else if (_opacity <= 0f)
        {
            Node.ActiveSelf = false;
        }
        else
        {
            // Leave everything in its place. Without the hand's button, the bubble would jump to where the button was.
            Look.BlocksTouches = false;
            FadeMarks();
        }
    }

    protected override void OnEnable() => _opacity = 0f;

    protected override void OnOpen(object? context)
    {
        _ctx = (TutorialWindowContext)context!;
        (_openedAt, _way, _hidesUntil) = (Stage.Loop.Clock.RealTime, default, 0.0);
        (_isAwaiting, _target) = (_ctx is { HandPosition: not null, BlockUiAroundRect: null }, default);
        Look.Alpha = _opacity;
        KeepInFront(false);
        _shadow = Node.GetInChildren<TutorialShadow>(includeInactive: true)!;
        (_hand, _circle) = (GetObject(ObjectRole.Container)!, GetObject(ObjectRole.Circle)!);
        _handLook = _hand.GetOrAdd<AlphaGroup>();
        _arrow = GetObject(ObjectRole.HeartsArrow)!.Rect!;
        _bubble = GetObject(ObjectRole.Bubble)!.Rect!;
        _holes = [.. Rects(ObjectRole.PhaseOne, ObjectRole.PhaseTwo, ObjectRole.PhaseThree)];
        _blockers = [.. Rects(ObjectRole.Top, ObjectRole.Bottom, ObjectRole.Left, ObjectRole.Right)];
        UpdateBubble();
        _ = SetState(Dialog.RotatedHandVertical ? StateRole.HandVertical : Dialog.RotatedHand ? StateRole.HandRotated : StateRole.HandStraight);
        WhileOpened.Add(Streams.Subscribe<ScreenType>(UiEvent.ScreenActivated, _ => UpdateCovered()));
        UpdateCovered();
        Follow();
    }

    /// <summary>
    /// Lets the window fade out after it has closed. If the next dialog opens meanwhile, the shadow stays.
    /// </summary>
    protected override void OnClose()
    {
        SkipDeactivating = true;
        Look.BlocksTouches = false;
        KeepInFront(true);
        if (!IsOnTop(_ctx.Screen))
        {
            // The hand and the light would show something in the window that has opened.
            (_handLook.Alpha, _shadow.HoleDarkness) = (0f, 1f);
        }

        if (_ctx.IsNextDark)
        {
            // Otherwise, the window below would be bright for some frames.
            _shadow.Node.ActiveSelf = true;
            (_shadow.Opacity, _shadow.HoleDarkness) = (1f, 1f);
        }
    }

    private IEnumerable<UiRect> Rects(params ObjectRole[] roles) => roles.Select(role => GetObject(role)!.Rect!);

    private void UpdateBubble()
    {
        var info = _ctx.DialogInfo;
        SetText(TextRole.Title, info.PhraseCode.Length > 0 ? Storage.GetPhrase(info.PhraseCode) : "");
        var isLarge = info.Size == DialogSize.Large;
        _ = SetState(StateRole.Reset);
        _ = SetState(info.Position switch
        {
            DialogPosition.Top => isLarge ? StateRole.TopLarge : StateRole.TopSmall,
            DialogPosition.Center => isLarge ? StateRole.CenterLarge : StateRole.CenterSmall,
            DialogPosition.Bottom => isLarge ? StateRole.BottomLarge : StateRole.BottomSmall,
            _ => StateRole.Battle,
        });
        if (info.HideDialog)
        {
            _ = SetState(StateRole.Invisible);
        }

        if (Dialog.ShowHeartsArrow)
        {
            _ = SetState(StateRole.Arrow);
        }

        if (Dialog.ShowTapHint || _ctx.IsTargetMissing)
        {
            _ = SetState(StateRole.Hint);
        }

        _bubblePlace = _bubble.AnchoredPosition;
    }

    private void UpdateCovered() => _isCovered = !IsOnTop(_ctx.Screen);

    private void Follow()
    {
        AwaitTarget();
        Look.Interactable = Look.BlocksTouches = !IsHidden;

        // Hide the shadow and the hand while the player drags a card or a unit, because they need to see the field.
        var now = Stage.Loop.Clock.RealTime;
        _pressedAt = Stage.Pointers.Touch is { } touch ? _pressedAt ?? touch.Position : null;
        if (IsSliding && IsDragging)
        {
            _hidesUntil = now + AfterDragSeconds;
        }

        var hidesMarks = now < _hidesUntil;
        FollowMarks(hidesMarks);
        FollowHand(hidesMarks);
        FollowBlockers();
        MoveBubbleAside();
        if (_ctx.Hearts?.Invoke() is { } heart)
        {
            _arrow.Node.WorldPosition = new Vector2(heart.Min.X - (_arrow.WorldBox.Size.X / 2f), heart.Center.Y);
        }
    }

    private void AwaitTarget()
    {
        if (_isAwaiting)
        {
            var (place, now) = (_ctx.HandPosition!.WorldBox.Center, Stage.Loop.Clock.RealTime);
            _target = place == _target.Place ? _target : (place, now);
            _isAwaiting = now - _target.Since < ArrivalSeconds;
        }
    }

    /// <summary>Lets the hand and the light disappear first, so that they don't show an empty place.</summary>
    private void FadeMarks()
    {
        _circle.ActiveSelf = false;
        _handLook.Alpha = Fade(_handLook.Alpha, false, MarkFadeSeconds);
        _shadow.HoleDarkness = Fade(_shadow.HoleDarkness, true, MarkFadeSeconds);
        _shadow.Node.MarkChanged();
        foreach (var hole in _holes)
        {
            hole.Node.Get<Image>()!.Opacity = 1f - _shadow.HoleDarkness;
        }
    }

    private void FollowMarks(bool isHidden)
    {
        _marks.Clear();
        var graphic = _ctx.FollowGraphic?.Invoke();
        if (graphic is { } followed)
        {
            _marks.Add(followed);
        }

        foreach (var cell in _ctx.ShadowScreenPos)
        {
            _marks.Add(cell());
        }

        for (var i = 0; i < _holes.Length; i++)
        {
            _holes[i].Node.ActiveSelf = i < _marks.Count;
            if (i < _marks.Count)
            {
                var room = new Vector2(Room * Scale);
                _marks[i] = new Box(_marks[i].Min - room, _marks[i].Max + room);
                Cover(_holes[i], _marks[i]);
                var edge = new Vector2(MarkEdge * Scale);
                _marks[i] = new Box(_marks[i].Min + edge, _marks[i].Max - edge);
            }
        }

        ShowShadow(_marks.Count > 0 && !isHidden);
        for (var i = 0; i < _holes.Length; i++)
        {
            // During a drag, the cell remains marked, but not the card.
            _holes[i].Node.Get<Image>()!.Opacity = i == 0 && graphic != null ? _shadow.Opacity : 1f;
        }
    }

    private void ShowShadow(bool isShown)
    {
        if (_opacity <= 0f)
        {
            // Nothing is visible yet, so forget the previous dialog's shadow.
            _shadow.Opacity = isShown ? 1f : 0f;
        }
        else
        {
            _shadow.Opacity = Fade(_shadow.Node.ActiveSelf ? _shadow.Opacity : 0f, isShown);
        }

        _shadow.Node.ActiveSelf = _shadow.Opacity > 0f;
        _shadow.HoleDarkness = 0f;
        if (_marks.Count > 0)
        {
            // While the shadow fades out, it keeps its latest holes.
            _shadow.Holes.Clear();
            _shadow.Holes.AddRange(_marks);
        }

        _shadow.Node.MarkChanged();
    }

    /// <summary>Returns the next step of an opacity that rises to 1 or falls to 0.</summary>
    private float Fade(float opacity, bool isShown, float seconds = FadeSeconds)
    {
        var step = Math.Min(Stage.Loop.Clock.RealDelta, LongestStep) / seconds;
        return Math.Clamp(opacity + (isShown ? step : -step), 0f, 1f);
    }

    private void FollowHand(bool isHidden)
    {
        var time = (float)(Stage.Loop.Clock.RealTime - _openedAt);
        (Vector2 From, Vector2 To)? way = Dialog.HandType switch
        {
            HandType.ScreenButton when _ctx.HandPosition is { Node.IsActive: true, WorldBox: var button } => (Beside(button), Beside(button)),
            HandType.Cell when _ctx.HandToScreenPos?.Invoke() is { } cell => (cell, cell),
            _ when IsSliding && _ctx is { HandFromScreenPos: { } from, HandToScreenPos: { } to } => (from(), to()),
            _ => null,
        };
        var isTapping = Dialog.PlayHandAnimation && !IsSliding;
        _isPointing = way != null && !isHidden;
        _handLook.Alpha = Fade(_hand.ActiveSelf ? _handLook.Alpha : 0f, _isPointing);
        _hand.ActiveSelf = way != null && _handLook.Alpha > 0f;
        _circle.ActiveSelf = _isPointing && isTapping;
        if (way is { } now)
        {
            TellOnceAtRest(now);
            _hand.WorldPosition = Vector2.Lerp(now.From, now.To, Swing(time / SlideSeconds));
            var pressure = isTapping ? Swing(time / TapSeconds * 2f) : 0f;
            _hand.LocalScale = new Vector2(1f - (0.14f * pressure));
            _circle.WorldPosition = _hand.WorldPosition;
            _circle.LocalScale = new Vector2(pressure);
        }
    }

    private void MoveBubbleAside()
    {
        _bubble.AnchoredPosition = _bubblePlace;
        var gap = new Vector2(BubbleGap * Scale);
        var marks = _marks.Select(hole => new Box(hole.Min - gap, hole.Max + gap)).ToList();
        if (_ctx.HandPosition is { Node.IsActive: true, WorldBox: var button })
        {
            marks.Add(new Box(button.Min - gap, button.Max + gap));
            if (_isPointing && !IsSliding)
            {
                marks.Add(FindHandAtRest());
            }
        }

        // While a tab slides in, choose the place that is right afterwards. Otherwise, the bubble would jump out of the
        // way of a button that slides past.
        var way = new Vector2(_ctx.HandPosition?.Node.GetInParents<SwitchableWindow>()?.Distance ?? 0f, 0f);
        marks = marks.ConvertAll(mark => new Box(mark.Min - way, mark.Max - way));
        _bubble.Node.WorldPosition += FreePlace.FindShift(_bubble.WorldBox, marks, Rect.WorldBox);
    }

    /// <summary>
    /// Returns the area that the hand covers while it isn't tapping. The hand's real size changes with each tap, which
    /// would make the bubble beside it tremble.
    /// </summary>
    private Box FindHandAtRest()
    {
        var (tip, size) = (_hand.WorldPosition, _hand.LocalScale);
        var hand = _hand.GetInChildren<Image>(includeInactive: true)!.Node.Rect!.WorldBox;
        return new Box(tip + ((hand.Min - tip) / size), tip + ((hand.Max - tip) / size));
    }

    /// <summary>
    /// Returns a point on the button that isn't in its middle, so that the hand doesn't cover the text.
    /// </summary>
    private Vector2 Beside(in Box button) =>
        button.Center + new Vector2(0f, button.Size.Y * (Dialog.RotatedHandVertical ? OffMiddle : -OffMiddle));

    /// <summary>
    /// Logs the start and end of the hand's movement once both stay in place, so that scripts can follow the tutorial.
    /// The positions are fractions of the window's size, from the bottom left corner.
    /// </summary>
    private void TellOnceAtRest((Vector2 From, Vector2 To) way)
    {
        var now = Stage.Loop.Clock.RealTime;
        if (way != _way || IsHidden)
        {
            (_way, _restsSince) = (way, now);
        }
        else if (now - _restsSince >= RestSeconds)
        {
            _restsSince = double.MaxValue;
            var (from, to) = (way.From / Rect.WorldBox.Size, way.To / Rect.WorldBox.Size);
            Log.Info(string.Create(CultureInfo.InvariantCulture, $"#tutor# The hand points at {from.X:F3} {from.Y:F3} {to.X:F3} {to.Y:F3}"));
        }
    }

    /// <summary>
    /// Returns a value that rises from 0 to 1 while <paramref name="time"/> goes from 0 to 1, then falls back to 0, and
    /// so on. The change is slow at both ends.
    /// </summary>
    private static float Swing(float time) => 0.5f - (0.5f * MathF.Cos(time * MathF.PI));

    private void FollowBlockers()
    {
        var isBlocking = _ctx.BlockUiAroundRect is { Node.IsActive: true };
        foreach (var blocker in _blockers)
        {
            blocker.Node.ActiveSelf = isBlocking;
        }

        if (isBlocking)
        {
            var (all, free) = (Rect.WorldBox, _ctx.BlockUiAroundRect!.WorldBox);
            Cover(_blockers[0], new Box(all.Min with { Y = free.Max.Y }, all.Max));
            Cover(_blockers[1], new Box(all.Min, all.Max with { Y = free.Min.Y }));
            Cover(_blockers[2], new Box(all.Min with { Y = free.Min.Y }, free.Max with { X = free.Min.X }));
            Cover(_blockers[3], new Box(free.Min with { X = free.Max.X }, all.Max with { Y = free.Max.Y }));
        }
    }

    private void Cover(UiRect rect, in Box pixels)
    {
        rect.Size = Vector2.Max(pixels.Size, Vector2.Zero) / Scale;
        rect.Node.WorldPosition = pixels.Center;
    }
}
