/*
 * Checks which button, scroll area or switch a key press reaches when windows lie over each other
 * or controls lie side by side. A test writes its windows into Files, starts a lazy screen list,
 * opens the screens and sends KeyDown events through Stage; the following Step calls let frames
 * handle them. Results come from ScreenButtonClick events or from the controls themselves, so a
 * test subscribes before it sends the key.
 */
using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Input;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Client.Tests.Ui;

public class ScreenKeyTests : ScreenFixture
{
    /// <summary>
    /// Escape picks Exit or Close even when Cancel is written first, and takes a lone Ok. An
    /// unusable Exit gives no click at all, not a fallback to Ok. Enter passes over an Ok that
    /// contains a Price text, so Take is pressed instead, and it leaves a Take with a
    /// ContentsButton alone.
    /// </summary>
    [Theory]
    [InlineData(Key.Escape, "<button role='Cancel' size='9 9'/><button role='Exit' size='9 9'/><button role='Ok' size='9 9'/>", "Exit")]
    [InlineData(Key.Escape, "<button role='Cancel' size='9 9'/><button role='Close' size='9 9'/>", "Close")]
    [InlineData(Key.Escape, "<button role='Ok' size='9 9'/>", "Ok")]
    [InlineData(Key.Enter, "<button role='Cancel' size='9 9'/><button role='Ok' size='9 9'/>", "Ok")]
    [InlineData(Key.Escape, "<button role='Ok' size='9 9'/><button role='Exit' usable='false' size='9 9'/>", "")]
    [InlineData(Key.Enter, "<button role='Ok' size='9 9'><text role='Price'/></button><button role='Take' size='9 9'/>", "Take")]
    [InlineData(Key.Enter, "<button role='Take' size='9 9'><component type='ContentsButton'/></button>", "")]
    [InlineData(Key.Escape, "<input role='Username' label='a' size='200 200'><text id='a'/></input><button role='Exit' at='top' size='9 9'/>", "")]
    public void Keys_press_the_buttons_of_the_popup_on_top(Key key, string buttons, string pressed)
    {
        Files["popup.xml"] = $"<window><panel color='#000000'/>{buttons}</window>";
        // Home lies below and has both Exit and Ok, so a key that got through to it would add a
        // "Home ..." entry and fail the comparison.
        Files["home.xml"] = "<window><panel color='#000000'/><button role='Exit'/><button role='Ok'/></window>";
        Start("<screens lazy='true'><screen type='Home' src='home'/><screen type='Leagues' src='popup'/></screens>");
        ScreenType.Home.Open();
        ScreenType.Leagues.Open();
        var clicks = new List<string>();
        using var listening = Streams.Subscribe<ClickInfo>(
            UiEvent.ScreenButtonClick, click => clicks.Add($"{click.Screen} {click.ButtonRole}"));
        // Only the last case has a Username input. Once it is active, Escape must not press the
        // Exit button of the window.
        Window.GetWindow(ScreenType.Leagues)!.Refs.GetTextInput(TextInputRole.Username)?.InputField.Activate();
        Stage.Send(new InputEvent(InputKind.KeyDown, Key: (int)key));
        Step(2);
        Assert.Equal(pressed == "" ? [] : [$"Leagues {pressed}"], clicks);
    }

    [Theory]
    [InlineData("size='100 100'", true)]
    [InlineData("stretch='0'", false)]
    public void Keys_control_a_window_below_the_tutorial_only_where_it_can_be_touched(string blocked, bool isFree)
    {
        // The content is 999 high in an area of 99, so PageDown has room to move the offset above
        // zero.
        Files["popup.xml"] =
            "<window><panel color='#000000'/><button role='Exit' at='top' size='9 9'/>"
            + "<scroll at='bottom' size='99 99' content='rows'><panel id='rows' at='top' size='99 999' color='#000000'/></scroll></window>";
        // A panel of 100 by 100 in the centre leaves the popup's Exit at the top and its scroll
        // area at the bottom uncovered, while stretch='0' covers them.
        Files["tutorial.xml"] = $"<window><panel {blocked} at='center' color='#000000'/></window>";
        Start("<screens lazy='true'><screen type='CardPopup' src='popup'/><screen type='TutorialDialog' src='tutorial'/></screens>");
        ScreenType.CardPopup.Open();
        ScreenType.TutorialDialog.Open();
        Step(2);
        var clicks = new List<ScreenType>();
        using var listening = Streams.Subscribe<ClickInfo>(UiEvent.ScreenButtonClick, click => clicks.Add(click.Screen));
        Stage.Send(new InputEvent(InputKind.KeyDown, Key: (int)Key.PageDown));
        Stage.Send(new InputEvent(InputKind.KeyDown, Key: (int)Key.Escape));
        Step(2);
        Assert.Equal(isFree ? [ScreenType.CardPopup] : [], clicks);
        Assert.Equal(isFree, Window.GetWindow(ScreenType.CardPopup)!.Node.GetInChildren<ScrollArea>()!.Offset.Y > 0f);
    }

    [Fact]
    public void The_Space_key_flips_only_the_switch_under_the_mouse()
    {
        // The text ends with the closing tag, so each use below writes just its own opening switch
        // tag before it.
        const string Switch = "<state role='Active'/><state role='Inactive'/><state role='Locked'/><state role='Unlocked'/></switch>";
        Files["home.xml"] =
            $"<window><panel color='#000000'/><switch role='Music' at='top' size='99 99'>{Switch}<switch role='Sound' at='bottom' size='99 99'>"
            + $"{Switch}</window>";
        Start("<screens lazy='true'><screen type='Home' src='home'/></screens>");
        ScreenType.Home.Open();
        Step(2);
        var view = Window.GetWindow(ScreenType.Home)!.Refs;
        var (music, sound) = (view.GetToggle(ToggleRole.Music)!, (ToggleSlider)view.GetToggle(ToggleRole.Sound)!);
        // The click turns Sound on and leaves the mouse over it, which is what makes Space act on
        // this switch and not on Music.
        var click = Hand.Click(sound.Node);
        while (!click.IsCompleted)
        {
            Step();
        }

        // Listening starts after the click, so the list holds commits caused by Space alone. Both
        // switches end as off, and the committed false proves that Sound really was flipped back.
        var committed = new List<bool>();
        sound.OnValueCommit += committed.Add;
        Stage.Send(new InputEvent(InputKind.KeyDown, Key: (int)Key.Space));
        Step();

        Assert.Equal((false, false), (music.IsOn, sound.IsOn));
        Assert.Contains(false, committed);
    }
}
