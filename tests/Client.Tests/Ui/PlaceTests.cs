using System.Numerics;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Tools;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Client.Tests.Ui;

/// <summary>Checks where the elements of real screens are in windows of different shapes.</summary>
public sealed class PlaceTests
{
    [Theory]
    [InlineData("bank/bank")]
    [InlineData("quests/quests")]
    [InlineData("adventure/event")]
    [InlineData("people/leaders")]
    [InlineData("mail/list")]
    [InlineData("cards/card")]
    public void Nothing_is_cut_off_in_small_windows(string screen)
    {
        foreach (var (width, height) in new[] { (360, 640), (800, 640), (800, 600), (900, 600), (900, 800), (1600, 900) })
        {
            Look(screen, width, height, root =>
                Assert.Equal([], PlaceCheck.Find(root, new Box(Vector2.Zero, new Vector2(width, height)), $"{width}x{height}")));
        }
    }

    [Theory]
    [InlineData("bank/bank")]
    [InlineData("cards/card")]
    [InlineData("deck/deck")]
    [InlineData("leagues/season-chest")]
    [InlineData("mail/letter")]
    [InlineData("mail/list")]
    [InlineData("people/avatars")]
    [InlineData("people/frames")]
    [InlineData("people/leaders")]
    [InlineData("people/places")]
    [InlineData("quests/quests")]
    [InlineData("rewards/random-cards")]
    public void Rows_end_before_the_scroll_bar(string screen)
    {
        foreach (var (width, height) in new[] { (562, 1000), (1600, 900) })
        {
            Look(screen, width, height, static root =>
            {
                var bars = new List<ScrollBar>();
                root.GetAllInChildren(bars);
                Assert.NotEmpty(bars);
                bars.ForEach(static bar => Assert.Equal([], FindBeside(bar.Node)));
            });
        }
    }

    /// <summary>Returns the buttons that reach into the scroll bar.</summary>
    private static IEnumerable<string> FindBeside(Node bar)
    {
        var buttons = new List<Button>();
        bar.Parent!.GetAllInChildren(buttons);
        return buttons.Where(button => button.Node.Rect!.WorldBox.Max.X >= bar.Rect!.WorldBox.Min.X).Select(static button => $"{button.Node}");
    }

    private static void Look(string screen, int width, int height, Action<Node> check)
    {
        using var log = new CapturedLog();
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, width, height);
        using var preview = new ScreenPreview(stage, new ScreenFiles(AssetFolder.Path("screens")), Path.Combine(System.AppContext.BaseDirectory, "content"));
        _ = preview.Show(screen);
        preview.Rest();
        check(stage.Root);
    }
}
