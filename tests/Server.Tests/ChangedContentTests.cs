/*
 * Checks that careers, paid chests, events, daily offers and decks survive a change of the
 * content. Each test brings the player into some state, changes the loaded records in memory and
 * logs in again, because the login is where the server fits the stored state to the new content.
 * The order matters: whatever a test compares must be read or encoded before the change. Stages
 * are numbered from 1 in commands and in the state, but from 0 in the content's lists.
 */
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Quests;
using static Kesh.Content.Economy.MobileBankItems;

namespace Kesh.Server;

/// <summary>
/// Tests what players keep if authors add or change records. The tests change the loaded content, as if the server had
/// been restarted with an update.
/// </summary>
public sealed class ChangedContentTests : IDisposable
{
    private readonly TestPlayer _player = new(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")), isDev: true);

    /// <summary>
    /// These are the records that the server itself works with, so a change takes effect without
    /// loading anything again.
    /// </summary>
    private Storage Content => _player.Storage;

    private Amf State => _player.State;

    private Challenge Career => Content.Challenges.Values.First();

    public void Dispose() => _player.Dispose();

    [Fact]
    public void A_new_career_task_is_open_only_in_stages_that_the_player_has_not_finished()
    {
        // Finishes stages 1 and 2 and opens stage 3. The next command then completes the first
        // task of stage 3.
        _player.Ask("skipCareerTo", ("stage", 2));
        _player.Ask("completeCareerQuest");
        var before = StatusesOf(3);
        // Adds each stage's last task a second time, which makes each list one longer.
        Career.Stages.ForEach(static stage => stage.Tasks.Add(stage.Tasks[^1]));
        _player.LogIn();
        // The completed task still waits for its reward, the others are unchanged, and the new
        // task is open at the end.
        Assert.Equal([QuestBook.RewardWaits, .. before.Skip(1), QuestBook.Open], StatusesOf(3));
        foreach (var stage in (int[])[1, 2])
        {
            // The count includes the new task, so in a finished stage it must be stored as taken
            // too.
            Assert.Equal(Enumerable.Repeat(QuestBook.Taken, Career.Stages[stage - 1].Tasks.Count), StatusesOf(stage));
        }
    }

    /// <summary>The game is closed, or loses its connection, before it has taken the stage's reward.</summary>
    /// <param name="isTaken">
    /// Whether the game takes the reward after its next login. Otherwise, the server gives it.
    /// </param>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_new_career_task_does_not_delay_the_reward_of_a_stage_whose_tasks_are_finished(bool isTaken)
    {
        _player.Ask("skipCareerTo", ("stage", 1));
        // Completes the tasks of stage 2. The loop then takes their rewards, so only the reward of
        // the stage itself is missing.
        _player.Ask("completeCareerStage");
        for (var task = 1; task <= Career.Stages[1].Tasks.Count; task++)
        {
            Succeed("challengeFinishQuest", ("challengeId", Career.Id), ("stageNum", 2), ("taskIndex", task));
        }

        // The new task arrives just before the stage's reward is taken. If it opened here, the
        // player would have to finish it first.
        Career.Stages[1].Tasks.Add(Career.Stages[1].Tasks[^1]);
        _player.LogIn();
        if (isTaken)
        {
            Succeed("challengeCollectReward", ("challengeId", Career.Id), ("stageNum", 2));
        }
        else
        {
            // The game doesn't ask for the reward, so the server must give it at a login two
            // minutes later.
            _player.Clock.Now += TimeSpan.FromMinutes(2);
            _player.LogIn();
        }

        Assert.True(State["challenges"][$"{Career.Id}"]["stages"]["2"].GetBool("complete"));
        // Stage 3 opens only once stage 2 is complete, so this shows that the career went on.
        Assert.All(StatusesOf(3), static status => Assert.Equal(QuestBook.Open, status));
    }

    [Fact]
    public void A_new_last_stage_opens_for_players_who_had_finished_the_career()
    {
        _player.Ask("skipCareerTo", ("stage", Career.Stages.Count));
        // Uses the last stage again as the new one, so it has valid tasks.
        Career.Stages.Add(Career.Stages[^1]);
        _player.LogIn();
        // The count has grown by one, so this is the stage that was last before.
        Assert.All(StatusesOf(Career.Stages.Count - 1), static status => Assert.Equal(QuestBook.Taken, status));
        Assert.Equal(Enumerable.Repeat(QuestBook.Open, Career.Stages[^1].Tasks.Count), StatusesOf(Career.Stages.Count));
    }

    [Fact]
    public void A_career_task_is_complete_if_its_goal_is_now_what_the_player_has_already_done()
    {
        // The goal must be above 1, so that it is still at least 1 after it is lowered. The index
        // from 0 equals the number of stages to skip: index 3 skips three stages and opens stage
        // 4.
        var stage = Career.Stages.FindIndex(static stage => stage.Tasks[0] is { Goal: > 1, TaskId.IsTrigger: false });
        _player.Ask("skipCareerTo", ("stage", stage));
        Career.Stages[stage].Tasks[0].Goal--;
        // The player now has exactly the new goal. If it was 5, it is now 4 with 4 done, and the
        // login must complete the task.
        State["challenges"][$"{Career.Id}"]["stages"][$"{stage + 1}"]["tasks"]["1"]["value"] = Career.Stages[stage].Tasks[0].Goal;
        _player.LogIn();
        Assert.Equal(QuestBook.RewardWaits, StatusesOf(stage + 1)[0]);
    }

    /// <summary>The player is still choosing or swapping cards when the server restarts.</summary>
    [Theory]
    [InlineData(BehaviourE.choice, BehaviourE.None)]
    [InlineData(BehaviourE.choice, BehaviourE.replace)]
    [InlineData(BehaviourE.replace, BehaviourE.choice)]
    [InlineData(BehaviourE.replace, BehaviourE.fortune)]
    public void The_contents_of_a_paid_chest_arrive_by_letter_if_such_chests_are_now_opened_in_another_way(BehaviourE before, BehaviourE now)
    {
        Enrich();
        var (item, other) = (FindChests()[0], FindChests()[1]);
        // Both chests begin with the same behaviour, but only the first one changes later. The
        // second shows at the end that such chests can still be bought.
        item.Behaviour = other.Behaviour = before;
        Succeed("purchaseBankItem", ("bankItemId", item.Id));
        // Must be read now, because the chest is gone from the state after the login.
        var contents = DescribeCards(State["bankChests"][$"{item.Id}"]["bonusLog"]);
        item.Behaviour = now;
        _player.LogIn(("reconnectUniqid", $"{_player.Clock.Now.ToUnixTimeSeconds()};100"));
        // Sends the fields of all three commands each time. None of them may reach the chest any
        // more, or its contents could be had twice.
        foreach (var command in (string[])["bankChestTake", "bankChestRerollSlot", "bankChestSelectReward"])
        {
            Assert.Equal("NO_CHEST", _player.Ask(command, ("bankItemId", item.Id), ("slotId", 1), ("selectIndex", 1)).GetString("err"));
        }

        // There must be exactly one such letter, and its key is needed to take the reward.
        var letter = Assert.Single(State["mail"].Content, static entry => entry.Value.GetInt("mailId") == (int)Letters.Returned);
        Assert.Equal(contents, DescribeCards(Succeed("getRewardLetter", ("key", letter.Key))["bonusLog"]));
        Succeed("purchaseBankItem", ("bankItemId", other.Id));
    }

    [Fact]
    public void A_chest_that_the_player_has_only_looked_into_disappears_if_such_chests_are_now_opened_in_another_way()
    {
        // The chest is shown but not paid for. So the player is owed nothing, and no letter may
        // come.
        var item = FindChests()[0];
        item.Behaviour = BehaviourE.fortune;
        Succeed("bankChestFortuneInit", ("bankItemId", item.Id));
        item.Behaviour = BehaviourE.choice;
        _player.LogIn();
        Assert.Empty(State["bankChests"].Content);
        Assert.DoesNotContain(State["mail"].Content.Values, static letter => letter.GetInt("mailId") == (int)Letters.Returned);
    }

    /// <summary>
    /// The next event uses the same currency, and the player already has enough points for all rewards.
    /// </summary>
    [Fact]
    public void An_event_that_is_over_does_not_come_back_beside_the_next_one_when_events_get_longer()
    {
        BeginEvents();
        var first = OpenEvents().Single();
        // Moves the clock to the exact end of the first event, so the next command starts the
        // second one.
        _player.Clock.Now += Content.Adventures[int.Parse(first)].Duration;
        _player.Ask("fp");
        var second = OpenEvents().Single();
        Assert.NotEqual(first, second);
        // With so many points, the first event would give out its rewards at once if it came back.
        // The counts taken in the next line would reveal that.
        State["money"][$"{Content.Adventures[int.Parse(second)].MoneyType!.Code}"] = 1_000_000;
        var (taken, letters) = (State["adventures"][first]["rewards"].AssocSize(), State["mail"].AssocSize());
        foreach (var adventure in Content.Adventures.Values)
        {
            // An event of 10 days that ended on day 10 would now last until day 15, so by its
            // dates alone it would be running again.
            adventure.Duration *= 1.5;
        }

        _player.LogIn();
        Assert.Equal([second], OpenEvents());
        Assert.Equal((taken, letters), (State["adventures"][first]["rewards"].AssocSize(), State["mail"].AssocSize()));

        // Afterwards, the events take turns again.
        var seen = new HashSet<string>();
        // Logs in 80 times, once every 5 days. At most one event may be open each time, and in the
        // end each event must have had its turn.
        for (var day = 0; day < 400; day += 5)
        {
            _player.Clock.Now += TimeSpan.FromDays(5);
            _player.LogIn();
            Assert.InRange(OpenEvents().Count, 0, 1);
            seen.UnionWith(OpenEvents());
        }

        Assert.Equal(Content.Adventures.Count, seen.Count);
    }

    /// <summary>The player's points belong to the removed event, and its rewards arrive by letter.</summary>
    [Fact]
    public void An_event_that_is_over_does_not_come_back_when_events_get_longer_and_the_next_one_is_removed()
    {
        const string removed = "999";
        BeginEvents();
        var first = OpenEvents().Single();
        _player.Clock.Now += Content.Adventures[int.Parse(first)].Duration;
        _player.Ask("fp");
        var second = OpenEvents().Single();
        // Moves the running event's entry to an id that the content doesn't have, as if that event
        // had been removed from it.
        State["adventures"][removed] = State["adventures"][second];
        State["adventures"].Unset(second);
        foreach (var adventure in Content.Adventures.Values)
        {
            adventure.Duration *= 1.5;
        }

        _player.LogIn();
        // Neither the finished event, which would now last longer, nor the removed one may be
        // open.
        Assert.DoesNotContain(first, OpenEvents());
        Assert.DoesNotContain(removed, OpenEvents());
    }

    /// <summary>
    /// The device's battery was empty, so its clock shows a date before both events. Then both have the same start.
    /// </summary>
    [Fact]
    public void Only_the_current_event_runs_while_the_clock_is_far_behind()
    {
        BeginEvents();
        _player.Clock.Now += Content.Adventures[int.Parse(OpenEvents().Single())].Duration;
        _player.Ask("fp");
        var current = OpenEvents();
        // 400 days back is before the start of both events, so the dates can't tell which of them
        // is over.
        _player.Clock.Now -= TimeSpan.FromDays(400);
        _player.LogIn();
        Assert.Equal(current, OpenEvents());
    }

    /// <summary>The offer contains more cards now and costs more. All other offers of the day stay.</summary>
    [Fact]
    public void A_daily_offer_with_new_contents_and_a_new_price_is_drawn_again_once()
    {
        Enrich();
        // The offers are drawn for a new day, after the player has reached the last league.
        _player.Clock.Now += TimeSpan.FromDays(1);
        _player.LogIn();
        // Needs an offer of nothing but cards, because the count of each element is doubled below.
        var (slot, place) = State["dailyOffers"].Content.First(place =>
            OfferOf(place.Value).BonusId!.Elements.TrueForAll(static element => element.Data.DataIsCard));
        var offer = OfferOf(place);
        // Leaves out places whose offer has the same contents record, because the change below
        // affects them as well.
        var others = State["dailyOffers"].Content.Where(other => OfferOf(other.Value).BonusId != offer.BonusId)
            .ToDictionary(static other => other.Key, static other => other.Value.Encode());
        offer.BonusId!.Elements.ForEach(static element => element.Data.DataAsCard!.Count *= 2);
        offer.PriceAsInGame!.Data.Money *= 3;
        _player.LogIn();
        var now = State["dailyOffers"][slot];
        // The stored element must now have one of the doubled counts. A place that still held 10
        // cards would fail if the offer has 20 now.
        Assert.Contains(now["bonusElement"].GetInt("count"), OfferOf(now).BonusId!.Elements.Select(static element => element.Data.GetCount()));
        Assert.All(others, other => Assert.Equal(other.Value, State["dailyOffers"][other.Key].Encode()));
        var drawn = State["dailyOffers"].Encode();
        // Another login finds the content as it was at the last one, so nothing may be drawn
        // again.
        _player.LogIn();
        Assert.Equal(drawn, State["dailyOffers"].Encode());
    }

    [Fact]
    public void Daily_offers_that_the_player_has_taken_stay_taken_after_their_contents_have_changed()
    {
        Enrich();
        _player.Clock.Now += TimeSpan.FromDays(1);
        _player.LogIn();
        // Goes through a copy of the list, because each purchase changes the offers in the state.
        foreach (var (slot, place) in State["dailyOffers"].Content.ToList())
        {
            Succeed("dailyOfferPurchase", ("offerId", place.GetInt("offerId")), ("slotNum", slot));
        }

        var before = State["dailyOffers"].Encode();
        // Collects the distinct cards of all daily offers before it raises their counts, so each
        // taken offer that contains cards is affected.
        foreach (var card in Content.Offers.Values.Where(static offer => offer.TypeIsBankDaily)
            .SelectMany(static offer => offer.BonusId!.Elements).Select(static element => element.Data.DataAsCard).OfType<Bonus.BonusCard>().ToHashSet())
        {
            card.Count++;
        }

        _player.LogIn();
        Assert.Equal(before, State["dailyOffers"].Encode());
    }

    /// <summary>Many offers contain a random card, a random reward or a chest for the player's league.</summary>
    [Fact]
    public void Daily_offers_stay_until_the_next_day_if_the_content_has_not_changed()
    {
        // Goes through five days in each league, because the league decides what some offers
        // contain. The second login of a day must not take a random result for changed content.
        foreach (var league in Content.SortedLeagues)
        {
            State["rating"] = State["ratingMax"] = league.GetRatingToAchieve();
            for (var day = 0; day < 5; day++)
            {
                _player.Clock.Now += TimeSpan.FromDays(1);
                _player.LogIn();
                var drawn = State["dailyOffers"].Encode();
                _player.LogIn();
                Assert.Equal(drawn, State["dailyOffers"].Encode());
            }
        }
    }

    [Fact]
    public void A_higher_number_of_decks_gives_players_full_new_decks_and_a_lower_one_takes_none()
    {
        var (count, size) = (State["decks"].AssocSize(), Content.GameSettings.DeckSize);
        var before = State["decks"].ToList().ConvertAll(static deck => deck.Encode());
        // Two more decks are allowed, so the login must add exactly two, with the next numbers.
        Content.GameSettings.DeckCount = count + 2;
        _player.LogIn();
        Assert.Equal(Enumerable.Range(1, count + 2).Select(static index => $"{index}"), State["decks"].Content.Keys);
        // A new deck is full only if it has as many different cards as a deck can hold.
        Assert.All(State["decks"].ToList().Skip(count), deck => Assert.Equal(size, deck.ToList().Select(static card => card.IntValue()).Distinct().Count()));
        Assert.Equal(before, State["decks"].ToList().Take(count).Select(static deck => deck.Encode()));

        // The player chooses the last deck before there are fewer again.
        var cards = State["decks"][$"{count + 2}"].ToList().ConvertAll(static card => card.IntValue());
        // Saves the deck with the cards it already has, which also makes it the chosen one.
        Succeed("setUserDeck", ("deckIndex", count + 2), ("deck", Amf.Parse(cards)));
        Content.GameSettings.DeckCount = 1;
        _player.LogIn();
        Assert.Equal(count + 2, State["decks"].AssocSize());
        // The chosen deck is far above the new limit of 1, yet it must stay the one that the
        // player fights with.
        Assert.Equal(cards, new Player(State, Content).GetDeck());
        cards.Reverse();
        // Such a deck can still be changed, here by turning the order of its cards around.
        Succeed("setUserDeck", ("deckIndex", count + 2), ("deck", Amf.Parse(cards)));
    }

    private void BeginEvents()
    {
        Content.UseEvents();
        // Removes stored events, so the next command starts the first one from nothing.
        State.Unset("adventures");
        _player.Ask("fp");
    }

    /// <summary>Takes the player to the last league, with enough money for everything.</summary>
    private void Enrich()
    {
        State["rating"] = State["ratingMax"] = Content.SortedLeagues.Max(static league => league.GetRatingToAchieve());
        foreach (var type in Content.MoneyTypes.Values)
        {
            new Player(State, Content).SetMoney(type.Code, 100_000);
        }
    }

    /// <summary>Returns the status of each task in a stage of the career. Stages are counted from 1.</summary>
    private List<int> StatusesOf(int stage) =>
        State["challenges"][$"{Career.Id}"]["stages"][$"{stage}"]["tasks"].ToList().ConvertAll(static task => task.GetInt("status"));

    /// <summary>
    /// Finds chests that are opened in a special way and cost in-game money, so that a test can buy
    /// them without a real payment.
    /// </summary>
    private List<MobileBankItems> FindChests() =>
        [
            .. Content.MobileBankItems.Values.Where(static item =>
                item is { Behaviour: not BehaviourE.None, PriceAsInGame: not null } && item.GetLootbox() != null)
        ];

    /// <summary>
    /// Compares cards and their counts in order and leaves out everything else, so other contents
    /// of a chest are not checked.
    /// </summary>
    private static List<(int Card, int Count)> DescribeCards(Amf contents) =>
        contents.ToList().FindAll(static entry => entry.GetString("choice") == "card")
            .ConvertAll(static entry => (entry.GetInt("cardId"), entry.GetInt("count")));

    /// <summary>
    /// Ids of the events that have at least one open stage. Finished events stay in the state, so
    /// their entries alone don't show that they run.
    /// </summary>
    private List<string> OpenEvents() =>
        [.. State["adventures"].Content.Where(static entry => entry.Value.GetInt("openStages") > 0).Select(static entry => entry.Key)];

    private Offers OfferOf(Amf place) => Content.Offers[place.GetInt("offerId")];

    /// <summary>Sends a command that must succeed, and returns its results.</summary>
    private Amf Succeed(string name, params (string Key, Amf Value)[] fields)
    {
        var reply = _player.Ask(name, fields);
        // Stops the test at the failed command, and the message shows the server's error code.
        Assert.Equal("", reply.GetString("err"));
        return reply["data"];
    }
}
