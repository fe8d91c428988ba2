using System.Numerics;
using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Gestures;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Client.Ui.Screens;

/// <summary>
/// Lets keys control windows while the player isn't typing. Escape leaves the top window, Enter presses its main
/// button, such as Ok, and Space flips the switch under the mouse. In windows where a click anywhere continues, all
/// three keys do the same.
/// </summary>
/// <remarks>
/// Up, Down, Page Up, Page Down, Home and End scroll the area under the mouse, or else the top window.
/// </remarks>
public sealed class ScreenKeys : Component, IUpdated
{
    /// <summary>Speed of scrolling while Up or Down is held, in units per second.</summary>
    private const float ScrollSpeed = 1400f;

    private static readonly ButtonRole[] WaysOut = [ButtonRole.Exit, ButtonRole.Close, ButtonRole.Cancel];

    /// <summary>Buttons that Escape presses if the window has none of <see cref="WaysOut"/>.</summary>
    private static readonly ButtonRole[] OnlyWayOut = [ButtonRole.Ok];

    /// <summary>
    /// Buttons that Enter may press, except those that only show contents. A button with a price is never pressed by a
    /// key, because players could press the key by accident.
    /// </summary>
    private static readonly ButtonRole[] MainButtons = [ButtonRole.Ok, ButtonRole.Accept, ButtonRole.Continue, ButtonRole.Take];

    /// <summary>The button that a click anywhere presses in windows with <see cref="Window.ContinuesByKey"/>.</summary>
    private static readonly ButtonRole[] Anywhere = [ButtonRole.Overlay];

    /// <summary>Screens without buttons that only say something about the window below. Keys pass over them.</summary>
    private static readonly ScreenType[] Notes = [ScreenType.TutorialDialog, ScreenType.Hint, .. ScreenTypeExt.Banners];

    private static readonly Key[] Directions = [Key.Up, Key.Down, Key.PageUp, Key.PageDown, Key.Home, Key.End];

    public void Update()
    {
        var keyboard = Stage.Keyboard;
        if (keyboard.WasTyping)
        {
            return;
        }

        if (keyboard.WasPressed(Key.Escape))
        {
            _ = CloseBubble() || FindTop() is { LeavesByKey: false } || Press(WaysOut) || Press(OnlyWayOut) || Continue();
        }
        else if (keyboard.WasPressed(Key.Enter))
        {
            _ = Press(MainButtons) || Continue();
        }
        else if (keyboard.WasPressed(Key.Space))
        {
            if (Stage.Pointers.Top(Stage.Pointers.Position)?.GetInParents<ToggleSlider>() is { IsUsable: true } toggle)
            {
                toggle.Submit();
            }
            else
            {
                Continue();
            }
        }

        foreach (var key in Directions)
        {
            if (keyboard.IsHeld(key) && FindScrolled() is { IsRunning: true } area)
            {
                Scroll(area, key, keyboard.WasPressed(key));
                break;
            }
        }
    }

    protected override void OnEnable() => Stage.Pointers.WheelUnused += OnWheelUnused;

    protected override void OnDisable() => Stage.Pointers.WheelUnused -= OnWheelUnused;

    /// <summary>Lets the wheel scroll the top window's list even if the mouse is beside it.</summary>
    private void OnWheelUnused(Vector2 steps) => FindScrolled()?.TurnWheel(steps);

    /// <summary>Closes the bubble that explains something, if there is one, before the window below.</summary>
    private static bool CloseBubble()
    {
        var opened = Array.FindAll(ScreenTypeExt.Bubbles, static bubble => bubble.IsOpened());
        Array.ForEach(opened, static bubble => bubble.Close());
        return opened.Length > 0;
    }

    private static void Scroll(ScrollArea area, Key key, bool isNew)
    {
        var axis = area.IsVertical ? 1 : 0;
        var page = area.Node.Rect!.Size[axis] * 0.9f;
        switch (key)
        {
            case Key.Up:
                area.ScrollBy(-ScrollSpeed * area.Stage.Loop.Clock.RealDelta);
                break;
            case Key.Down:
                area.ScrollBy(ScrollSpeed * area.Stage.Loop.Clock.RealDelta);
                break;
            case Key.PageUp or Key.PageDown when isNew:
                area.GlideBy(key == Key.PageUp ? -page : page);
                break;
            case Key.Home or Key.End when isNew:
                area.GlideBy(key == Key.Home ? float.MinValue : float.MaxValue);
                break;
        }
    }

    /// <summary>
    /// Finds the window that keys control, which is usually the one in the middle of the screen. Returns null while the
    /// player can't touch it.
    /// </summary>
    private Window? FindTop()
    {
        // The tutorial may block touches in the middle, but leave a button of the window below it free.
        var top = Stage.Pointers.Top(Stage.Size / 2f)?.GetInParents<Window>() is { ScreenType: not ScreenType.TutorialDialog } middle
            ? middle
            : FindHighest()?.Views.FirstOrDefault(static window => window.IsOpened);
        return top != null && Stage.Pointers.IsUsable(top.Node) ? top : null;
    }

    /// <summary>Finds the open screen that was opened last, except for <see cref="Notes"/>.</summary>
    private static ScreenInfo? FindHighest() => UIController.LastActivatedScreen is { } last && !Notes.Contains(last.Screen)
        ? last
        : UIController.GetScreenInfo((UIController.GetOpenedScreens() ?? []).FindLast(static screen => !Notes.Contains(screen)));

    /// <summary>
    /// Whether another window covers the middle of the element, so that the player couldn't touch it. For example, a
    /// tutorial can cover everything except one button.
    /// </summary>
    private bool IsCovered(Node element, Window window) =>
        Stage.Pointers.Top(element.Rect!.WorldBox.Center)?.GetInParents<Window>() is { } top && top != window;

    /// <summary>
    /// Presses the first usable button with one of these roles. Returns whether the window has such a button, even if
    /// it is disabled.
    /// </summary>
    private bool Press(ReadOnlySpan<ButtonRole> roles)
    {
        if (FindTop() is not { } window || (roles != WaysOut && !window.AgreesByKey))
        {
            return false;
        }

        var (views, isThere) = (new List<ReferenceView>(), false);
        window.Node.GetAllInChildren(views);
        foreach (var role in roles)
        {
            foreach (var view in views)
            {
                foreach (var button in view.Buttons.Where(static button => IsForKeys(button.Button.Node)))
                {
                    isThere |= button.Is(role) && button.Button.Node.IsActive;
                    if (button.Is(role) && button.Button.IsUsable && !IsCovered(button.Button.Node, window))
                    {
                        button.Button.Click();
                        return true;
                    }
                }
            }
        }

        return isThere;
    }

    private static bool IsForKeys(Node button) => button.Get<HeldButton>() == null && button.Get<ContentsButton>() == null;

    private bool Continue() => FindTop() is { ContinuesByKey: true } && Press(Anywhere);

    /// <summary>
    /// The scrollable area under the mouse, or else the first one in the top window. Null if the player can't touch it,
    /// for example because the tutorial blocks everything except one button.
    /// </summary>
    private ScrollArea? FindScrolled()
    {
        if (Stage.Pointers.IsLocked)
        {
            return null;
        }

        return Stage.Pointers.Top(Stage.Pointers.Position)?.GetInParents<ScrollArea>() is { } pointed ? pointed
            : FindTop() is { } top && top.Node.GetInChildren<ScrollArea>() is { } first && !IsCovered(first.Node, top) ? first
            : null;
    }
}
