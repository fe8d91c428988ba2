/*
 * Shows real screens through a ScreenPreview and steps the loop by hand to see where their clips
 * leave the nodes. One test lets a part sway in one state and expects it upright in another. The
 * other compares a banner's place without a state with its place after the result has played, in a
 * tall and in a wide window. Find fetches the nodes by the names they have in the screens.
 */
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Tools;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Ui;

/// <summary>Checks clips in the game's own screens.</summary>
public sealed class AuthoredClipTests
{
    /// <summary>Cards and emoji sway while the player chooses the one to replace.</summary>
    [Theory]
    [InlineData("deck/card", "tile", StateRole.Selected, StateRole.Deselected)]
    [InlineData("deck/emoji", "plate", StateRole.Active, StateRole.Inactive)]
    public void What_has_swayed_stands_straight_again(string screen, string part, StateRole sways, StateRole rests)
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 750, 1334);
        using var preview = new ScreenPreview(stage, new ScreenFiles(AssetFolder.Path("screens")), Path.Combine(System.AppContext.BaseDirectory, "content"));
        var view = preview.Show(screen, sways)!;
        var swaying = Find(view.Node, part)!;
        loop.Step(0.1);
        loop.Step(0.1);
        // Proves that the part really sways. Otherwise the zero at the end would also be reached
        // by a clip that never turned it.
        Assert.NotEqual(0f, swaying.LocalRotation);
        view.SetState(rests);
        loop.Step(0.1);
        loop.Step(0.1);
        // The comparison is exact: leaving the sway must put the rotation back, not merely stop it
        // at some small angle.
        Assert.Equal(0f, swaying.LocalRotation);
    }

    [Theory]
    [InlineData("battle/finish-duel", false)]
    [InlineData("battle/finish-duel", true)]
    [InlineData("battle/finish-coop", false)]
    [InlineData("battle/finish-coop", true)]
    public void A_battles_result_lands_where_it_belongs(string screen, bool isWide)
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, isWide ? 1600 : 750, isWide ? 900 : 1334);
        using var preview = new ScreenPreview(stage, new ScreenFiles(AssetFolder.Path("screens")), Path.Combine(System.AppContext.BaseDirectory, "content"));
        // Without a state the banner stands where its screen places it. Taking the expected place
        // from there spares the test numbers of its own for each screen and window size.
        var banner = Find(preview.Show(screen, null)!.Node, "banner")!;
        var place = banner.WorldPosition;
        var view = preview.Show(screen, screen == "battle/finish-coop" ? StateRole.Coop : StateRole.Victory)!;
        // Steps through about one second, by which time the banner must have arrived.
        for (var time = 0f; time < 1f; time += 0.1f)
        {
            loop.Step(0.1);
        }

        Assert.Equal(place, Find(view.Node, "banner")!.WorldPosition);
    }

    /// <summary>
    /// Looks at the node itself before its children, depth first, so the first of several nodes
    /// with one name wins. The children are searched lazily, and the search ends at the first
    /// match. Gives null if the name doesn't occur.
    /// </summary>
    private static Node? Find(Node node, string name) =>
        node.Name == name ? node : node.Children.Select(child => Find(child, name)).FirstOrDefault(static found => found != null);
}
