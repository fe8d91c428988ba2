using System.Numerics;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Rewards;
using Kesh.Content.Facts;
using Kesh.Core.Chance;
using Kesh.Core.Events;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;
using R3;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>
/// Base of everything that lets icons burst out of a reward. The icons are above all windows, so they end early when a
/// window covers the element to which they belong, or when that element disappears.
/// </summary>
public abstract class EmitterBase : IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];
    private readonly UiSharedPool _pool;

    /// <summary>The animations of the icons, each with the element to which its icon belongs.</summary>
    private readonly List<(Sequence Animation, Node Owner)> _running = [];

    protected EmitterBase(EmitterSettings settings, RewardAnchors anchors, UiSharedPool pool)
    {
        (Settings, Anchors, _pool) = (settings, anchors, pool);
        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe<ScreenOpeningInfo>(UiEvent.ScreenOpened, opened => EndBehind(opened.Screen)),
            Streams.Subscribe<ScreenType>(UiEvent.ScreenClosed, _ => EndEarly(static owner => !owner.IsActive)));
    }

    /// <summary>Whether icons are flying or about to appear.</summary>
    public bool IsRunning => _running.Exists(static icon => icon.Animation.IsActive);

    protected EmitterSettings Settings { get; }

    protected RewardAnchors Anchors { get; }

    /// <summary>Whether icons are ending early, so that their landing should make no sound.</summary>
    protected bool IsEndingEarly { get; private set; }

    public void Dispose()
    {
        _subscriptions.Dispose();
        GC.SuppressFinalize(this);
    }

    protected static Vector2 GetScatterPosition(Vector2 middle, RangeFloat range)
    {
        var radius = SharedRandom.Range(range.Start, range.End);
        var (sin, cos) = MathF.SinCos(SharedRandom.Range(0f, MathF.Tau));
        return middle + (new Vector2(cos, sin) * radius);
    }

    protected static Tween Fade(Node icon, float to, float seconds)
    {
        var group = icon.GetOrAdd<AlphaGroup>();
        return Tween.To(() => group.Alpha, alpha => group.Alpha = alpha, to, seconds);
    }

    protected static Tween Move(Node icon, Vector2 to, float seconds) =>
        Tween.To(() => icon.LocalPosition, place => icon.LocalPosition = place, to, seconds);

    /// <summary>
    /// Takes an icon from the pool and puts it at the source. Returns null if rewards can't fly in this scene.
    /// </summary>
    protected Node? GetIcon(Vector2 source, CurrencyType currency)
    {
        if (Anchors.Root is not { } root ||
            ResourceManagerExt.LoadResource<Template>(RewardEmitterIcons.Template, nullable: false) is not { } template)
        {
            return null;
        }

        var icon = _pool.Get(template);
        icon.SetParent(root.Node, keepWorldPlace: false);
        icon.WorldPosition = source;
        if (RewardEmitterIcons.GetIcon(currency) is { } picture)
        {
            icon.Get<ReferenceView>()!.SetImage(ImageRole.Icon, picture);
        }

        return icon;
    }

    /// <summary>Lets the icon appear and burst out of its source.</summary>
    /// <param name="owner">The element to which the icon belongs. Without it, the icon has no meaning.</param>
    /// <param name="wait">Time to wait before the icon appears, in seconds.</param>
    protected Sequence BeginSequence(Node icon, Node owner, float wait)
    {
        var group = icon.GetOrAdd<AlphaGroup>();
        group.Alpha = 0f;
        icon.LocalScale = new Vector2(Settings.StartScale);
        var sequence = Tween.Sequence();
        _running.RemoveAll(static icon => !icon.Animation.IsActive);
        _running.Add((sequence, owner));
        sequence.SetTarget(icon);
        sequence.AppendInterval(wait);
        sequence.AppendCallback(() => group.Alpha = 1f);
        sequence.Append(Tween.To(() => icon.LocalScale.X, scale => icon.LocalScale = new Vector2(scale), 1f, Settings.AppearTime));
        sequence.Join(Move(icon, GetScatterPosition(icon.LocalPosition, Settings.StartScattering), Settings.AppearTime));
        return sequence;
    }

    /// <summary>Fades the icon out and returns it to the pool.</summary>
    protected void EndSequence(Sequence sequence, Node icon)
    {
        sequence.Append(Fade(icon, 0f, Settings.FadeTime));
        sequence.AppendCallback(() => icon.ActiveSelf = false);
    }

    /// <summary>
    /// Ends all icons if the screen fills the whole window. They fade out with the previous frame. Behind a popup, the
    /// player still sees where they land.
    /// </summary>
    private void EndBehind(ScreenType opened)
    {
        if (UIController.GetScreenInfo(opened) is { SortingOrder: < Anchor.PRIORITY_ORDER } screen &&
            (screen.IsFullScreen || screen.Views.Exists(static window => window.Node.GetInChildren<WindowHeading>() != null)))
        {
            EndEarly(static _ => true);
        }
    }

    private void EndEarly(Predicate<Node> isHidden)
    {
        IsEndingEarly = true;
        foreach (var (animation, _) in _running.FindAll(icon => isHidden(icon.Owner)))
        {
            animation.Kill(complete: true);
        }

        IsEndingEarly = false;
    }
}
