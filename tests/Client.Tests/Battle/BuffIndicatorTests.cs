/*
 * Checks that the number on a buff indicator is one lower while the unit is held and rises to its
 * value shortly after the drop.
 */
using Kesh.Client.Battle.View;
using Kesh.Simulation.Field;

namespace Kesh.Client.Tests.Battle;

public class BuffIndicatorTests
{
    [Fact]
    public void The_number_rises_when_the_unit_is_dropped()
    {
        using var battle = new BattleFixture();
        var template = BuffIndicatorView.CreateTemplate(battle.Stage.Art.Find("battle/buff-indicator"));
        var view = battle.Pool.Get<BuffIndicatorView>(template);
        view.UpdateContent(3, hero: true, new Coords(1, 2), highlight: false);
        Assert.Equal((3, 100f, view.HeroColor), (view.BuffCountLabel.Number, view.BuffCountLabel.FontSize, view.BuffCountLabel.Color));

        view.PrepareAnimation();
        // The second call must change nothing: 3 becomes 2, not 1.
        view.PrepareAnimation();
        battle.Step(40);
        Assert.Equal(2, view.BuffCountLabel.Number);

        view.FinishPrepareAnimation();
        battle.Step(2);
        // The number waits a little: it is still 2 after two frames and 3 by the 22nd.
        Assert.Equal(2, view.BuffCountLabel.Number);
        battle.Step(20);
        Assert.Equal(3, view.BuffCountLabel.Number);
    }
}
