/*
 * Checks when InfoPopupOpener turns requests for an info bubble into OpenScreen events. A
 * subscription collects the context of each such event in a list, which the test compares after
 * stepping some frames. Scripted touches come from an InputController that ticks in the same loop.
 */
using System.Numerics;
using Kesh.Client.Battle.Input;
using Kesh.Client.Meta.Features.InfoBubbles;
using Kesh.Client.Records;
using Kesh.Client.Tests.Ui;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Battle;

public sealed class PopupOpenerTests : ScreenFixture
{
    private readonly InfoPopupOpener _opener;
    private readonly InputController _scripts;
    private readonly List<object?> _opened = [];
    private readonly IDisposable _listening;

    public PopupOpenerTests()
    {
        Files["bubble.xml"] = """<window class="TestWindow"/>""";
        Start("""<screens><screen type="InfoBubble" src="bubble"/></screens>""");
        Step(20);
        _listening = Streams.Subscribe<ScreenQuery>(UiEvent.OpenScreen, query => _opened.Add(query.Context));
        _opener = new InfoPopupOpener(Stage);
        _scripts = new InputController(Stage);
        // The scripted touches tick first, so the opener works with the touch state of the same
        // frame.
        Loop.Every(FramePhase.Update, () =>
        {
            _scripts.Tick();
            _opener.Tick();
        });
    }

    public override void Dispose()
    {
        _listening.Dispose();
        _scripts.Dispose();
        _opener.Dispose();
        base.Dispose();
    }

    [Fact]
    public void The_tap_that_closes_a_popup_does_not_open_it_again()
    {
        var (one, other) = (BubbleAt("one"), BubbleAt("other"));
        one.Open();
        one.Open();
        other.Open();
        Step(5);
        // The repeated request for the first bubble opened it only once.
        Assert.Equal([one, other], _opened);

        Streams.Raise(DebugEvent.AddVirtualTouch, new VirtualTouchInfo(new Vector2(5, 5), Duration: 3));
        Step(3);
        // The touch must still be down here, or the next steps wouldn't test a tap that closes a
        // popup.
        Assert.NotNull(Stage.Pointers.Touch);
        ScreenType.InfoBubble.Close();
        Streams.Raise<AbstractInfoBubbleContext>(UiEvent.CloseInfoBubble, other);
        other.Open();
        Step(6);
        // The request made during the touch is dropped, not postponed: nothing opens even after
        // the touch has ended.
        Assert.Equal(2, _opened.Count);
        Assert.Null(Stage.Pointers.Touch);
        other.Open();
        Step(5);
        Assert.Equal([one, other, other], _opened);
    }

    private SimpleInfoBubbleContext BubbleAt(string name) => new() { Anchor = UiRect.Create(name, Stage.Root) };
}
