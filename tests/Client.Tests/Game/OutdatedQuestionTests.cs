using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Meta.Payments;
using Kesh.Client.Platform.Offers;
using Kesh.Client.Tests.Game.Online;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Quests;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Leaves windows open until what they ask about has gone, for example over midnight. They must close by themselves,
/// because the server would refuse the answer, even if the player has watched a video for it.
/// </summary>
public sealed class OutdatedQuestionTests : GameFixture
{
    /// <summary>The days' quests and offers are drawn, so one of them may stay for some days.</summary>
    private const int EnoughDays = 15;

    [Fact]
    public void The_question_whether_to_replace_a_quest_closes_when_the_quest_has_gone()
    {
        StartAtHome();
        ScreenType.Quests.Open();
        var quest = User.GetQuests(QuestInfo.QuestTypeE.Daily)
            .First(static quest => quest.QuestStatic is { RerollUnavailable: false, Type.RerollAvailable: true, Target.DataIsADVIDEO: false });
        Streams.Raise(UiEvent.RerollQuest, quest.QuestId);
        WaitFor(ScreenType.PopupReplaceQuest);
        PassDays(ScreenType.PopupReplaceQuest, () => User.Quests.ContainsKey(quest.QuestId));
        WaitFor(ScreenType.Quests);
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_window_that_sells_a_daily_offer_closes_when_other_offers_replace_it(bool isChest)
    {
        StartRich();
        MainMenuTabs.Bank.Activate(new MainMenuTabsEx.BankMenuTabContext { Section = BankSection.DailyOffers });
        WaitFor(ScreenType.Bank);
        for (var day = 0; FindSlot() < 0 && day < EnoughDays; day++)
        {
            PassDay();
        }

        var (slot, offer) = (FindSlot(), User.DailyOffers[FindSlot()]);
        Window.GetWindow(ScreenType.Bank)!.GetInnerRef(InnerRefRole.DailyOffers)!.GetContainer(ContainerRole.DailyOffers)!.Instances[slot]
            .Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Click();
        var screen = isChest ? ScreenType.Lootbox : ScreenType.PopupConfirmPurchase;
        Assert.Equal(offer.Bonus.DataIsLootbox, WaitFor(screen).ScreenType == ScreenType.Lootbox);

        // The player hasn't enough money, and the explanation is open, too.
        ScreenType.PopupNotEnoughResources.Open(new NotEnoughResourcesContext(default, null));
        PassDays(screen, () => slot < User.DailyOffers.Count
            && (User.DailyOffers[slot].OfferId, User.DailyOffers[slot].Bonus.DataAsCard?.CardId) == (offer.OfferId, offer.Bonus.DataAsCard?.CardId));
        WaitFor(ScreenType.Bank);
        Assert.Empty(Errors);

        // Free offers are given without a question.
        int FindSlot() => User.DailyOffers.ToList().FindIndex(state => User.Storage.Offers[state.OfferId].PriceAsInGame is { Data.Money: > 0 }
            && (isChest ? state.Bonus.DataIsLootbox : state.Bonus.DataIsCard));
    }

    /// <summary>
    /// The offer is only for higher leagues. At the end of the season, the player loses half of their rating.
    /// </summary>
    [Fact]
    public void An_offers_window_closes_when_the_season_ends_the_offer_early()
    {
        var offer = 0;
        ChangeContent("en/offers.amf", offers =>
        {
            var ordinary = offers.Content.Values.First(static offer =>
                offer["price"].GetString("choice") == "inGame" && offer["type"].GetString("choice") is "limited" or "cooldown" && !offer.GetBool("noGive"));
            (ordinary["conditions"], offer) = (ChangedContent.IsFromLeague(5), ordinary.GetInt("id"));
        });
        StartAtHome();
        var now = Get<ServerTime>().UtcNow;
        Pass(User.Storage.SeasonSettings.GetNextSeasonStart(now) - now - TimeSpan.FromHours(1));
        var rating = User.Storage.SortedLeagues[4].GetRatingToAchieve();
        RunCommands($"set_rating {rating}", $"add_offer_by_id {offer}");
        Until(() => User.RatingMax.Value == rating && User.Offers.ContainsKey(offer), "the offer");
        CloseGreeting();
        User.Offers[offer].GetOfferScreenType().Open(User.Offers[offer]);
        StepSeconds(2f);
        Assert.True(ScreenType.PopupOffer.IsOpened());
        Assert.True(User.Offers[offer].FinishTime > now + TimeSpan.FromHours(2));
        Pass(TimeSpan.FromHours(1) + TimeSpan.FromSeconds(2));
        Until(() => User.RatingMax.Value < rating, "the season's end");
        HearAll();
        StepSeconds(2f);
        Assert.False(ScreenType.PopupOffer.IsOpened());
        Assert.Empty(Errors);
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    private void StartRich()
    {
        StartAtHome();
        RunCommands("set_rating 5000", "set_money 1 5000", "set_money 2 5000");
        Until(() => User.Gems.Value == 5000, "money");
    }

    /// <summary>
    /// Lets days pass until the subject of the window has gone. The window must stay open until then.
    /// </summary>
    private void PassDays(ScreenType screen, Func<bool> isThere)
    {
        for (var day = 0; isThere() && day < EnoughDays; day++)
        {
            Assert.True(screen.IsOpened());
            PassDay();
        }

        Assert.False(isThere());
        Assert.False(screen.IsOpened());
    }

    private void PassDay()
    {
        Pass(TimeSpan.FromDays(1));
        StepSeconds(1f);
        HearAll();
        StepSeconds(0.5f);
    }
}
