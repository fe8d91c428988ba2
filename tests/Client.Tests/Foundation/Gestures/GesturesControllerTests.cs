/*
 * Sends pointer events and accelerations to a stage and records what GesturesController raises as
 * short strings in _heard: touch counts, swipes with direction and context, and shakes. The
 * constructor builds a canvas whose lower half is the deck, and calls the controller's Tick in
 * each Update. Nothing is recognised until the loop steps, so the helpers Touch and Drag step it
 * after each event.
 */
using System.Numerics;
using Kesh.Client.Ui.Gestures;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Foundation.Gestures;

/// <summary>Tests how the game recognises swipes, touches and shakes of the device.</summary>
public sealed class GesturesControllerTests : IDisposable
{
    private const float FrameSeconds = 1f / 60f;

    private readonly FrameLoop _loop = new();
    private readonly Stage _stage;
    private readonly Kesh.Client.Foundation.AppContext _app = new();
    private readonly List<string> _heard = [];
    private readonly List<IDisposable> _listening = [];

    public GesturesControllerTests()
    {
        _stage = new Stage(_loop, 750, 1334);
        var canvas = UiRect.Create("Canvas", _stage.Root).Node.Add(new Canvas());
        // The deck covers the lower half, up to 667 of 1334, and y grows upwards. A press at 300
        // is therefore on the deck, and one at 1000 is outside it and gives the Global context.
        var deck = UiRect.Create("Deck", canvas.Node);
        (deck.AnchorMin, deck.AnchorMax) = (Vector2.Zero, new Vector2(1f, 0.5f));
        deck.Node.Add(new Image());
        deck.Node.Add(new SwipableObject { Context = SwipeContext.Deck });
        var storage = new Storage();
        storage.UseFolder(Path.Combine(System.AppContext.BaseDirectory, "content"));
        var gestures = new GesturesController(_stage, _app);
        gestures.Initialize();
        gestures.SetStorage(storage);
        _listening.Add(_loop.Every(FramePhase.Update, gestures.Tick));
        Streams.AddRange(
            _listening,
            Streams.Subscribe(UiEvent.DeviceShaken, () => _heard.Add("shake")),
            Streams.Subscribe<int>(UiEvent.TouchCountChanged, count => _heard.Add($"{count}")),
            Streams.Subscribe<SwipeData>(UiEvent.Swipe, swipe => _heard.Add($"{swipe.Direction} {swipe.Context}")));
        // Swipes depend on the top window: Home allows them, while the popup used in a later test
        // doesn't.
        _app.TopScreen.Value = ScreenType.Home;
        _loop.Step(FrameSeconds);
    }

    /// <summary>
    /// The stage was built on the loop, so the loop goes last.
    /// </summary>
    public void Dispose()
    {
        _listening.ForEach(static listening => listening.Dispose());
        _stage.Dispose();
        _loop.Dispose();
    }

    /// <summary>
    /// Each drag makes ten steps of the given size. 30 to the right adds up to 300 and is a swipe,
    /// even with 10 upwards per step. 30 by 30 is too diagonal, and 2 per step, 20 in all, is too
    /// little. The 1 and the 0 around the swipe are the touch counts.
    /// </summary>
    [Theory]
    [InlineData(1000, 30, 0, "1 FromLeftToRight Global 0")]
    [InlineData(1000, -30, 0, "1 FromRightToLeft Global 0")]
    [InlineData(300, 30, 10, "1 FromLeftToRight Deck 0")]
    [InlineData(1000, 30, 30, "1 0")]
    [InlineData(1000, 2, 0, "1 0")]
    public void A_quick_horizontal_movement_is_one_swipe(float y, float right, float up, string heard)
    {
        Drag(new Vector2(375, y), new Vector2(right, up));
        Assert.Equal(heard, string.Join(' ', _heard));
        Assert.False(_stage.Pointers.IsLocked);
    }

    [Fact]
    public void A_press_that_begins_on_a_barrier_becomes_a_swipe_only_in_narrow_windows()
    {
        // The barrier sits on the deck's own node, so it covers the same lower half.
        _stage.Root.GetInChildren<SwipableObject>()!.Node.Add(new SwipeBarrier());
        Drag(new Vector2(375, 300), new Vector2(30, 0));
        Assert.Contains("FromLeftToRight Deck", _heard);
        _heard.Clear();
        // In this wide window the deck reaches up to 450. Presses at 300 begin on the barrier and
        // stay without a swipe, while the one at 700 begins above it and still works.
        _stage.Size = new Vector2(1600, 900);
        Drag(new Vector2(375, 300), new Vector2(10, 60));
        Drag(new Vector2(375, 300), new Vector2(60, 0));
        // "Left" occurs in the names of both horizontal directions.
        Assert.DoesNotContain(_heard, static heard => heard.Contains("Left"));
        Drag(new Vector2(375, 700), new Vector2(60, 0));
        Assert.Contains("FromLeftToRight Global", _heard);
    }

    [Fact]
    public void Other_windows_ignore_swipes_and_stay_usable()
    {
        Touch(InputKind.PointerDown, new Vector2(100, 1000));
        Touch(InputKind.PointerMove, new Vector2(300, 1000));
        // A swipe in progress locks the pointers. If the lock outlived the change of window, the
        // new window couldn't be used.
        Assert.True(_stage.Pointers.IsLocked);
        _app.TopScreen.Value = ScreenType.PopupAlert;
        _loop.Step(FrameSeconds);
        Assert.False(_stage.Pointers.IsLocked);
        Touch(InputKind.PointerUp, new Vector2(300, 1000));
        _heard.Clear();
        Drag(new Vector2(375, 1000), new Vector2(30, 0));
        Assert.Equal("1 0", string.Join(' ', _heard));
    }

    /// <summary>For example, a popup has just opened, and the tab below it must not change.</summary>
    [Fact]
    public void A_press_while_the_UI_is_locked_never_becomes_a_swipe()
    {
        // Only the press happens under the lock. The movement comes after it has been released and
        // still mustn't count, though the touch counts are reported as usual.
        using (_stage.Pointers.Lock())
        {
            Touch(InputKind.PointerDown, new Vector2(100, 1000));
        }

        Touch(InputKind.PointerMove, new Vector2(300, 1000));
        Touch(InputKind.PointerUp, new Vector2(300, 1000));
        Assert.Equal(["1", "0"], _heard);
    }

    [Fact]
    public void Shaking_counts_once_a_second()
    {
        // 130 frames last about 2.17 seconds. The direction flips in every frame, yet only two
        // shakes may be reported.
        for (var i = 0; i < 130; i++)
        {
            _stage.Acceleration = new Vector3(i % 2 == 0 ? 4f : -4f, -1f, 0f);
            _loop.Step(FrameSeconds);
        }

        Assert.Equal(["shake", "shake"], _heard);
    }

    private void Drag(Vector2 from, Vector2 step)
    {
        Touch(InputKind.PointerDown, from);
        for (var i = 1; i <= 10; i++)
        {
            Touch(InputKind.PointerMove, from + (step * i));
        }

        Touch(InputKind.PointerUp, from + (step * 10));
        _loop.Step(FrameSeconds);
    }

    /// <summary>
    /// Each event gets a frame of its own, so that the controller sees the movement step by step
    /// and not just its end.
    /// </summary>
    private void Touch(InputKind kind, Vector2 place)
    {
        _stage.Send(new InputEvent(kind, 0, place));
        _loop.Step(FrameSeconds);
    }
}
