/*
 * Clicks the explanation buttons that can be pressed in the windows reachable from home, at
 * several window sizes, and checks where the bubbles land. A subscription to OpenInfoPopup stores
 * the latest bubble in a field, which the tests clear before a click and read after it. The first
 * test collects layout faults in a list and fails once at the end, so one run reports them all.
 * The second sends raw pointer events instead, to cover very short clicks.
 */
using System.Numerics;
using Kesh.Client.Meta.Features.InfoBubbles;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;

namespace Kesh.Client.Tests.Game;

/// <summary>Opens the explanations in the windows that can appear at home.</summary>
public sealed class BubbleTests : HomeWalk
{
    private static readonly Vector2[] Sizes = [new(562f, 1000f), new(900f, 600f), new(1000f, 850f), new(1600f, 900f), new(2560f, 1080f)];

    /// <summary>Buttons that open an explanation in most windows. In some, they do something else.</summary>
    private static readonly ButtonRole[] Roles = [ButtonRole.Info, ButtonRole.MoreInfo, ButtonRole.MoneyInfo];

    /// <summary>
    /// Check adds to this list instead of asserting, so one bad bubble doesn't hide the ones after
    /// it.
    /// </summary>
    private readonly List<string> _faults = [];
    /// <summary>
    /// Set by the subscription to OpenInfoPopup; null means that no bubble has opened since the
    /// last reset.
    /// </summary>
    private AbstractInfoBubbleContext? _opened;

    [Fact]
    public void Every_explanation_is_completely_visible_and_points_at_its_target()
    {
        var count = 0;
        StartRich();
        using var opening = Streams.Subscribe<AbstractInfoBubbleContext>(UiEvent.OpenInfoPopup, context => _opened = context);
        foreach (var (name, open) in FindPlaces())
        {
            foreach (var size in Sizes)
            {
                Stage.Size = size;
                // The window is opened anew after the size has changed, so its layout is tested at
                // that size.
                Reopen(open);
                // ToList settles which buttons can be pressed before the first click; a lazy query
                // would ask again while bubbles open and close.
                foreach (var button in FindInfoButtons().ToList())
                {
                    // Without this reset, a button that does something else would have the
                    // previous bubble checked and counted again.
                    _opened = null;
                    button.Button.Click();
                    StepSeconds(0.2f);
                    if (_opened is { } bubble)
                    {
                        Check($"{name} {size.X}x{size.Y}: {button.Role}", bubble);
                        bubble.Screen.Close();
                        count++;
                    }
                }
            }
        }

        Assert.True(_faults.Count == 0, $"{_faults.Count} of {count} bubbles:\n{string.Join('\n', _faults)}");
        // Guards against a pass without substance: if no buttons were found, the list of faults
        // would be empty too.
        Assert.True(count > 200, $"Only {count} bubbles were tried.");
    }

    /// <summary>Some touchpads send the press and the release of a click together.</summary>
    [Fact]
    public void A_click_that_is_shorter_than_a_frame_opens_an_explanation_and_the_next_one_closes_it()
    {
        StartRich();
        Reopen(static () => { });
        using var opening = Streams.Subscribe<AbstractInfoBubbleContext>(UiEvent.OpenInfoPopup, context => _opened = context);
        var button = FindInfoButtons().First(static button => button.Role == ButtonRole.MoneyInfo).Button.Node.Rect!;
        // The second round shows that a bubble closed by a short click can be opened again.
        for (var time = 0; time < 2; time++)
        {
            _opened = null;
            Click();
            Assert.True(_opened?.Screen.IsOpened());
            Click();
            Assert.False(_opened!.Screen.IsOpened());
        }

        void Click()
        {
            // Both events are sent before any time is stepped, which is what makes the click
            // shorter than a frame.
            Stage.Send(new InputEvent(InputKind.PointerDown, Position: button.WorldBox.Center));
            Stage.Send(new InputEvent(InputKind.PointerUp, Position: button.WorldBox.Center));
            StepSeconds(0.5f);
        }
    }

    private IEnumerable<ButtonReference> FindInfoButtons()
    {
        var views = new List<ReferenceView>();
        Stage.Root.GetAllInChildren(views);
        // Distinct drops a button that more than one view refers to, so it isn't tried twice.
        return views.SelectMany(static view => view.Buttons).Where(button => Roles.Contains(button.Role) && CanPress(button.Button.Node)).Distinct();
    }

    private void Check(string name, AbstractInfoBubbleContext context)
    {
        var window = (BubbleWindow)Window.GetWindow(context.Screen)!;
        var tip = window.TailsAnchors.First(static tip => tip.Node.IsActive).Node;
        var (box, at, target) = (window.GetObject(ObjectRole.Bubble)!.Rect!.WorldBox, tip.WorldPosition, context.Anchor!.Node.WorldPosition);

        // World units of the interface are window pixels.
        if (box.Min.X < 0 || box.Min.Y < 0 || box.Max.X > Stage.Size.X || box.Max.Y > Stage.Size.Y)
        {
            _faults.Add($"{name}: {box} is cut off");
        }

        // One unit of tolerance absorbs rounding: a tip that is off by 0.6 on both axes is about
        // 0.85 away and passes, while 1 on both axes is about 1.41 and fails.
        if (Vector2.Distance(at, target) > 1f)
        {
            _faults.Add($"{name}: points at {at} instead of {target}");
        }
    }
}
