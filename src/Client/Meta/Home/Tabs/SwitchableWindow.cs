using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tweens;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Home.Tabs;

/// <summary>
/// Base of the tabs of home. A tab slides in when the player selects it, and out when they select another one.
/// </summary>
public abstract class SwitchableWindow : Window, IUpdated
{
    private IDisposable? _tabSwitch;

    /// <summary>
    /// Whether the tab is sliding out. It ignores clicks, keys and swipes then, because they are meant for the new tab.
    /// </summary>
    public bool IsLeaving { get; private set; }

    /// <summary>Distance between the page and the middle while it slides, in pixels. Positive to the right.</summary>
    public float Distance => Page.AnchoredPosition.X * Page.Node.WorldScale.X;

    public override bool Dissolves => false;

    private UiRect Page => GetObject(ObjectRole.Container)!.Rect!;

    private BaseTweenAnimation TweenAnimation => field ??= Node.Get<BaseTweenAnimation>()!;

    /// <summary>Closes the tab once it is out of sight.</summary>
    public void Update()
    {
        if (IsLeaving && !TweenAnimation.IsPlaying)
        {
            IsLeaving = false;
            CloseSelf();
        }
    }

    protected override void OnOpen(object? context)
    {
        Unsubscribe();
        SetLeaving(false);
        _tabSwitch = Streams.Subscribe<MainMenuTabSwitchData>(UiEvent.MainMenuTabSwitched, OnTabSwitched);
        WhileOpened.Add(_tabSwitch);
    }

    protected virtual void OnTabSwitched(MainMenuTabSwitchData data)
    {
        if (ScreenType == data.From)
        {
            TweenAnimation.StopAll();
            SetState(data.SwipeRight ? StateRole.DisappearLeft : StateRole.DisappearRight);
            Unsubscribe();
            SetLeaving(true);
        }
        else if (ScreenType == data.To)
        {
            TweenAnimation.StopAll();

            // Begin beside the old page, which isn't in the middle if the player changes tabs while it slides.
            var old = (GetWindow(data.From) as SwitchableWindow)?.Page.AnchoredPosition.X ?? 0f;
            var width = data.SwipeRight ? Page.Size.X : -Page.Size.X;
            Page.AnchoredPosition = Page.AnchoredPosition with { X = old + width };
            SetState(data.SwipeRight ? StateRole.AppearRight : StateRole.AppearLeft);
        }
    }

    protected override void OnClose() => IsLeaving = false;

    private void SetLeaving(bool isLeaving)
    {
        IsLeaving = isLeaving;
        var touches = Page.Node.GetOrAdd<AlphaGroup>();
        touches.Interactable = touches.BlocksTouches = !isLeaving;
    }

    private void Unsubscribe()
    {
        _tabSwitch?.Dispose();
        _tabSwitch = null;
    }
}
