/*
 * Checks what the player hears and sees in answer to touches and changes of state: click sounds,
 * pressed buttons, switches and panels that pop in. The class is its own asset source, so the
 * chain names in the markup lead to the configs in _chains, and a subscription to
 * SoundEvent.ExecuteChain notes in _heard each chain that is asked for. Some tests click a button
 * directly; others start a gesture of the scripted Hand and let Run step the frames that it needs.
 */
using System.Numerics;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Demos;

namespace Kesh.Client.Tests.Ui;

public class FeedbackTests : ScreenFixture, IAssetSource
{
    private readonly SoundActionChainConfig _click = new();
    /// <summary>
    /// The keys are the names that the markup of the tests uses. The configs are empty, because the
    /// tests only compare which object was asked for.
    /// </summary>
    private readonly Dictionary<string, SoundActionChainConfig> _chains = new() { ["coin"] = new(), ["own"] = new() };
    private readonly List<SoundActionChainConfig> _heard = [];
    private readonly IDisposable _listening;

    public FeedbackTests()
    {
        ResourceManagerExt.Source = this;
        _listening = Streams.Subscribe<SoundActionChainConfig, object>(SoundEvent.ExecuteChain, (chain, _) => _heard.Add(chain));
    }

    /// <summary>
    /// A name that isn't in _chains, such as "missing", gives null.
    /// </summary>
    public T? Load<T>(string path)
        where T : class => _chains.GetValueOrDefault(path) as T;

    public override void Dispose()
    {
        // Streams is reached statically, so a subscription left open would outlast the test and go
        // on adding sounds to its list.
        _listening.Dispose();
        base.Dispose();
    }

    /// <summary>
    /// Supplies the common click sound, which a button uses when neither a sound element nor a
    /// state gives it another.
    /// </summary>
    protected override void Bind(Bindings bindings) =>
        bindings.Instance(new SoundSettings { ClickSound = new AssetLink<SoundActionChainConfig>(_click) });

    [Fact]
    public void Buttons_click_with_their_own_sound_or_the_common_one()
    {
        var view = ShowView("""
            <item>
              <button role="Ok"/> <button role="Gold"/> <button role="Gems"/>
              <sound role="Gold" chain="coin"/> <sound role="Gems" chain="missing"/>
              <state role="Active"><click-sound role="Ok" chain="own"/></state>
            </item>
            """);
        Click(ButtonRole.Ok);
        Click(ButtonRole.Gold);
        Click(ButtonRole.Gems);
        // Three clicks give two sounds. Ok has no sound of its own and takes the common one, while
        // Gems names a chain that can't be loaded and stays silent instead of falling back.
        Assert.Equal([_click, _chains["coin"]], _heard);
        view.SetState(StateRole.Active);
        Click(ButtonRole.Ok);
        // Switching the view off and on takes back the sound that the state gave to Ok, so the
        // next click is the common one again.
        view.Node.ActiveSelf = false;
        view.Node.ActiveSelf = true;
        Click(ButtonRole.Ok);
        Assert.Equal([_chains["own"], _click], _heard[2..]);

        void Click(ButtonRole role) => view.GetButton(role)!.Button.Click();
    }

    /// <summary>A new panel is opaque from its first frame, while everything behind it still dissolves.</summary>
    [Theory]
    [InlineData("", true)]
    [InlineData("Offset='0.08'", false)]
    [InlineData("IsBehind='true'", false)]
    public void A_panel_that_pops_in_covers_the_frame_before_it(string fields, bool covers)
    {
        var panel = Show($"<item size='99 99'><component type='PopIn' {fields}/><panel color='#000000'/></item>");
        Stage.Dissolve.Begin();
        Step();
        Assert.Equal(covers, Covers());

        // The panel is part of the next frame that dissolves.
        Stage.Dissolve.Begin();
        panel.MarkChanged();
        Step();
        Assert.False(Covers());

        // An item without quads in the draw list is what the test takes as the sign that the
        // earlier frame is covered.
        bool Covers() => Stage.DrawList.Items.ToArray().Any(static item => item.QuadCount == 0);
    }

    /// <summary>
    /// Windows report clicks on all their buttons to the tutorial. That mustn't make buttons light up and sound that do
    /// nothing.
    /// </summary>
    [Fact]
    public void A_windows_button_shows_a_reaction_only_if_it_has_a_handler_but_always_reports_clicks()
    {
        Files["home.xml"] = "<window><button role='Ok' at='center' size='99 99'><panel color='#000000'/></button></window>";
        Start("<screens lazy='true'><screen type='Home' src='home'/></screens>");
        ScreenType.Home.Open();
        // The screens are lazy, so the window gets two frames to open before it is asked for.
        Step(2);
        var view = Window.GetWindow(ScreenType.Home)!.Refs;
        var button = view.GetButton(ButtonRole.Ok)!.Button;
        var reported = 0;
        using var listening = Streams.Subscribe<ClickInfo>(UiEvent.ScreenButtonClick, _ => reported++);
        Run(Hand.Click(button.Node));
        Assert.Equal((false, 0, 1), (button.Reacts, _heard.Count, reported));

        var clicks = 0;
        view.OnClick(ButtonRole.Ok, () => clicks++);
        Run(Hand.Click(button.Node));
        // The second click is the first to be heard and the first to reach the handler. Reports
        // count both clicks, hence 2.
        Assert.Equal((true, 1, 1, 2), (button.Reacts, _heard.Count, clicks, reported));

        // A button that can't be used doesn't report its clicks either, so the count stays at 2.
        button.Interactable = false;
        Run(Hand.Click(button.Node));
        Assert.Equal(2, reported);
    }

    [Fact]
    public void A_button_is_small_only_while_a_release_would_click_it()
    {
        var button = ShowView("<item><button role='Ok' at='center' size='100 100'><panel color='#000000'/></button></item>").GetButton(ButtonRole.Ok)!;
        var (node, shown) = (button.Button.Node, new List<bool>());
        // The handler does nothing, but it must be there: a button without one doesn't react to a
        // press, and its scale would stay at 1.
        using var clicked = button.Subscribe(static () => { });
        using var pressed = button.SubscribePress(shown.Add);
        Step();
        var middle = ScriptedHand.PlaceOf(node);
        var beside = middle + new Vector2(200f, 0f);
        Run(Hand.Press(middle));
        AssertScale(0.95f);
        Run(Hand.MoveTo(beside));
        AssertScale(1f);
        Run(Hand.MoveTo(middle));
        AssertScale(0.95f);
        // The finger leaves once more and is lifted outside. Leaving has already reported false,
        // so the release adds nothing, and the reports are press, leave, return, leave.
        Run(Hand.MoveTo(beside));
        Step(30);
        Run(Hand.Release(beside));
        Step(3);
        Assert.Equal((1f, true), (node.LocalScale.X, shown.SequenceEqual([true, false, true, false])));

        void AssertScale(float scale)
        {
            // The size changes over several frames. Thirty of them let it settle, and comparing
            // three decimals allows for what is left of the movement.
            Step(30);
            Assert.Equal(scale, node.LocalScale.X, 3);
        }
    }

    [Fact]
    public void Clips_play_the_sounds_of_a_sound_player()
    {
        var view = ShowView("""
            <item>
              <component type="SoundPlayer" Idle="own" Actions="own coin"/>
              <clip name="jump" length="0.3"><event at="0.1" name="PlayEvent" value="1"/></clip>
              <state role="Active" clip="jump"/>
            </item>
            """);
        view.SetState(StateRole.Active);
        Step(12);
        Assert.Empty(Problems);
        // The first sound is the one named by Idle. The second comes from the clip's event, whose
        // value 1 picks from Actions counting from zero: 0 is own, 1 is coin.
        Assert.Equal([_chains["own"], _chains["coin"]], _heard);
    }

    [Fact]
    public void A_switch_reports_its_new_value_when_its_movement_has_ended()
    {
        var view = ShowView("""
            <item>
              <switch role="Sound" at="center" size="100 50">
                <panel id="knob"/>
                <tween name="on"><x on="knob" from="0" to="50" time="0.3"/></tween>
                <state role="Active" play="on"/> <state role="Inactive"/> <state role="Unlocked"/> <state role="Locked"/>
              </switch>
            </item>
            """);
        var toggle = (ToggleSlider)view.GetToggle(ToggleRole.Sound)!;
        var committed = new List<bool>();
        using var subscription = view.Toggles[0].SubscribeValueCommit(committed.Add);
        Step();
        Run(Hand.Click(toggle.Node));
        Assert.True(toggle.IsOn);
        // The click changes IsOn at once, but the list still holds only the value from before it.
        // The new one follows when the tween of 0.3 seconds has ended, within the thirty frames
        // stepped next.
        Assert.Equal([false], committed);
        Step(30);
        Assert.Equal([false, true], committed);
        Assert.Equal([_click], _heard);
        toggle.SetIsOnWithoutNotify(false);
        Assert.Equal(StateRole.Locked, toggle.Refs.LastState);
        // Setting the value from code commits it without a single frame in between. The list gains
        // one true and no false, since the change before it was made without notice.
        toggle.IsOn = true;
        Assert.Equal([false, true, true], committed);
    }

    /// <summary>
    /// A gesture goes on only while frames are stepped, so its task is driven from here and not
    /// awaited. The limit of a hundred frames turns a gesture that never ends into a failed
    /// assertion. A task that is already complete steps no frame.
    /// </summary>
    private void Run(Task steps)
    {
        for (var i = 0; i < 100 && !steps.IsCompleted; i++)
        {
            Step();
        }

        Assert.True(steps.IsCompletedSuccessfully);
    }
}
