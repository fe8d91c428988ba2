using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Tests.Game;

/// <summary>Upgrades cards in their window.</summary>
public sealed class UpgradeTests : GameFixture
{
    [Fact]
    public void The_cards_that_an_upgrade_uses_leave_the_tile_when_the_level_changes()
    {
        StartAtHome();
        var card = User.AvailCards.First(User.CanUpgrade);
        ScreenType.CardPopup.Open(new CardWindowContext { CardInfo = card, FullMode = true });
        var window = WaitFor(ScreenType.CardPopup);
        var level = window.GetInnerRef(InnerRefRole.Self)!.GetText(TextRole.Level)!;
        var counter = window.GetInnerRef(InnerRefRole.Card)!.GetText(TextRole.Counter)!;
        var (oldLevel, oldCounter) = (level.Value, counter.Value);
        Press(ScreenType.CardPopup, ButtonRole.Upgrade);
        Until(() => level.Value != oldLevel, "the new level");
        Assert.Equal($"{card.Count}/{card.GetUpgradeCardCost()}", counter.Value);
        Assert.NotEqual(oldCounter, counter.Value);
        Assert.Empty(Errors);
    }
}
