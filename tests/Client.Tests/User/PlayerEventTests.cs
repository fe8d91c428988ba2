/*
 * Checks how a logged-in player's letters, bank chests, offers, challenges, adventures and season
 * rewards behave over time and across restarts. The constructor prepares the account through
 * _online before a test body runs. The tests then act on User, either with commands that they send
 * or with events that they raise on Streams, and move the time on with Pass where a result depends
 * on it. User asks _online anew at each use, so that after Restart the tests see the player whom
 * it holds then.
 */
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Shop;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;

namespace Kesh.Client.Tests.User;

/// <summary>Tests what the game does with things that the server sends, such as letters, chests and offers.</summary>
public sealed class PlayerEventTests : IDisposable
{
    private readonly OnlinePlayer _online = new();

    /// <summary>
    /// xUnit creates an object of this class for each test, so a test can't spend the gems or
    /// change the rating of another one. The last of the sorted leagues sets both the current and
    /// the highest rating.
    /// </summary>
    public PlayerEventTests() => _online.Arrange(player =>
    {
        player.State["rating"] = player.State["ratingMax"] = _online.Storage.SortedLeagues[^1].GetRatingToAchieve();
        player.SetMoney((int)MoneyId.Gems, 100_000);
    });

    private UserInfo User => _online.User;

    public void Dispose() => _online.Dispose();

    [Fact]
    public void A_letter_can_be_read_and_its_rewards_can_be_taken()
    {
        var letter = User.MailBox.Min()!;
        Assert.NotEmpty(letter.BonusList);
        new ReadLetterCommand(letter.LetterId).Send();
        new GetRewardLetterCommand(letter.LetterId).Send();
        Assert.True(letter.IsOpened.Value && letter.IsEarned.Value);
        // The new letter has the dates of the one that was read, so the dates can't be what puts
        // it in front.
        User.MailBox.Add(new MailInfo("unread", 1) { DateStart = letter.DateStart, DateEnd = letter.DateEnd });
        Assert.Equal("unread", User.MailBox.Min()!.LetterId);
        _online.Restart();
        Assert.True(User.MailBox.Find(known => known.LetterId == letter.LetterId)!.IsEarned.Value);
    }

    [Fact]
    public void A_chest_that_isnt_finished_is_still_there_after_a_restart()
    {
        new PurchaseBankItemCommand(FindChest(MobileBankItems.BehaviourE.replace))
        {
            // The reply's chests are marked as bought just now. That mark must not outlive the
            // restart below, while the chest and its bonuses must.
            OnSuccess = reply => User.UpdateBankChests(reply["data"]["bankChests"], isPurchasedNow: true),
        }.Send();
        _online.Restart();
        var chest = User.GetLootboxToShow()!;
        Assert.Equal((BankLootboxInfo.ChestType.Replace, false), (chest.Type, chest.IsPurchasedNow));
        Assert.NotEmpty(chest.Bonuses);

        Assert.True(User.NeedUpdateFortuneLootbox());
        User.UpdateLuckLootbox(FindChest(MobileBankItems.BehaviourE.fortune), luck => Assert.NotEmpty(luck.Bonuses));
        Assert.False(User.NeedUpdateFortuneLootbox());
        _online.Pass(TimeSpan.FromDays(1));
        Assert.True(User.NeedUpdateFortuneLootbox());
    }

    [Fact]
    public void Offers_are_sorted_and_count_as_new_until_they_are_seen()
    {
        _online.Refresh();
        var offers = User.GetOrderedOffers(popupSorting: false);
        // Only the priorities are compared, not the offers. The order 5, 5, 2 passes whichever of
        // the two offers with 5 comes first.
        Assert.Equal(offers.Select(offer => offer.OfferStatic!.Priority).OrderDescending(), offers.Select(offer => offer.OfferStatic!.Priority));
        var first = User.GetOrderedOffers(popupSorting: true)[0];
        first.UpdateViewedInfo(User);
        _online.Restart();
        Assert.True(User.Offers[first.OfferId].IsViewed(User));
        // An offer that has been seen must give up its first place among the popups. This needs a
        // second offer in the content.
        Assert.NotEqual(first.OfferId, User.GetOrderedOffers(popupSorting: true)[0].OfferId);
        Assert.True(User.HasFreeOffer());
    }

    [Fact]
    public void A_challenges_tasks_are_new_even_if_the_player_has_seen_all_quests()
    {
        foreach (var quest in User.Storage.Quests.Keys)
        {
            User.MarkQuestAsViewed(quest, allowSave: false);
        }

        User.ChallengeCollectionData.Init(User.Storage, User);
        Assert.DoesNotContain(
            User.ChallengeCollectionData.ChallengeCollection.SelectMany(static challenge => challenge.StageCollection)
                .SelectMany(static stage => stage.TaskCollection),
            static task => task.IsMarkedAsViewed);
    }

    [Fact]
    public void An_adventure_goes_from_stage_to_stage_and_ends()
    {
        _online.Refresh();
        var adventure = User.AdventureCollection.Single();
        var stages = adventure.StageCollection;
        Assert.Equal(stages[0], adventure.CurrentStage);
        _online.Pass(adventure.Proto.StageDuration);
        Assert.Equal(stages[1], adventure.CurrentStage);
        Assert.Equal(adventure.FinishTime, stages[^1].FinishTime);
        // One stage's duration has passed already, so this wait ends beyond the finish time by
        // that much, and no stage is current any more.
        _online.Pass(adventure.Proto.Duration);
        Assert.Null(adventure.CurrentStage);
        // Two separate waits give the game two chances to send the command. Single then demands
        // exactly one entry with this name and allows different ones beside it.
        _online.Pass(TimeSpan.FromSeconds(2));
        _online.Pass(TimeSpan.FromSeconds(2));
        Assert.Single(_online.Sent, "adventureClose");
    }

    /// <summary>Windows show the first event of the list.</summary>
    [Fact]
    public void The_running_event_is_in_front_of_one_that_is_over()
    {
        var events = _online.Storage.Adventures.Keys.Order().Take(2).ToList();
        Streams.Raise(SyncEvent.UpdateUserInfo, new Amf { ["adventures"] = new Amf { [$"{events[0]}"] = StartedAgo(1), [$"{events[1]}"] = StartedAgo(100) } });
        Assert.Equal(events, User.AdventureCollection.Select(static adventure => adventure.Id));

        // Counts in seconds since 1970 and starts from the test's clock, which Pass can move, not
        // from the computer's. StartedAgo(1) is 86,400 below the present.
        Amf StartedAgo(int days) => new() { ["startTime"] = (_online.Time.UtcNow.AddDays(-days) - DateTime.UnixEpoch).TotalSeconds };
    }

    [Fact]
    public void A_season_ends_with_rewards()
    {
        var gold = User.Gold.Value;
        Streams.Raise(SyncEvent.SeasonEnd, new Amf
        {
            ["seasonLastRatingMax"] = 900,
            ["bonusLog"] = new Amf { ["0"] = new Amf { ["choice"] = "money", ["money"] = 70, ["moneyType"] = 2 } },
        });
        Assert.Equal((gold + 70, 900), (User.Gold.Value, User.SeasonLastRatingMax.Value));
        Assert.Single(User.LastLeagueSeasonReward!);
    }

    /// <summary>
    /// Returns the bank's chest that players open in this way. Skips the test if authors have removed it.
    /// </summary>
    private int FindChest(MobileBankItems.BehaviourE behaviour)
    {
        var chest = _online.Storage.MobileBankItems.Values.FirstOrDefault(item => item.Behaviour == behaviour);
        // A skip ends the test by an exception, so the id below is read only from a chest that was
        // found.
        Assert.SkipWhen(chest == null, $"The bank sells no chest with the behaviour \"{behaviour}\" any more");
        return chest.Id;
    }
}
