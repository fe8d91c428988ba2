using System.Numerics;
using Kesh.Client.Battle.View;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Battle;

public class CrowdTests
{
    /// <summary>
    /// The view moves units apart. Otherwise, at least three times as many would be right in front of or behind another
    /// one.
    /// </summary>
    [Fact]
    public void Few_units_stand_right_behind_each_other()
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 562, 1000);
        var show = new Node("Fight", stage.Root).Add(new FightShow(seed: 5, firstSquad: 14));
        var (seen, stacked, stackedAtHome) = (0, 0, 0);
        for (var frame = 0; show.Rounds < 3; frame++)
        {
            loop.Step(1.0 / 30.0);
            if (frame % 15 != 0 || show.Fight is not { IsOver: false, Frame: > 120 })
            {
                continue;
            }

            var views = stage.Root.GetInChildren<FightView>()!.Units.Where(view => view.State == UnitView.Presence.Standing).ToList();
            seen += views.Count;
            stacked += CountStacked(views, view => view.Node.LocalPosition);
            stackedAtHome += CountStacked(views, view => view.Home);
            Assert.All(views, view => Assert.InRange((view.Node.LocalPosition - view.Home).Length(), 0f, 0.7f));
        }

        Assert.True(seen > 500, $"{seen} fighters seen");
        Assert.True(stacked * 3 < stackedAtHome, $"{stacked} stacked of {seen}, {stackedAtHome} without spreading");

        static int CountStacked(List<UnitView> views, Func<UnitView, Vector2> placeOf) =>
            views.Count(view => views.Exists(other => other != view && Vector2.Distance(placeOf(view), placeOf(other)) < 0.3f));
    }
}
