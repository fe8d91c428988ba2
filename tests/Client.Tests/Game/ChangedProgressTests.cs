/*
 * Changes content files between or during sessions and checks what the player then sees and keeps.
 * A typical test starts the game, makes progress through commands or purchases, ends the game,
 * calls ChangeContent and starts again. Two tests change the content before the first start, to
 * try the largest deck settings that the build accepts, and one sends its own sync messages
 * instead of changing files. GetHighest and Buy serve several of these tests, while the fixture
 * provides the session, the stage and the waiting.
 */
using System.Reflection;
using Kesh.Client.Foundation;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Commands;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Content.Records;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Input;
using Kesh.Server;
using static Kesh.Content.Economy.MobileBankItems;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Tests what players see of their progress after authors have changed the content and restarted the server.
/// </summary>
public sealed class ChangedProgressTests : GameFixture
{
    [Fact]
    public void New_career_tasks_in_finished_stages_do_not_hide_the_tasks_of_the_next_stage()
    {
        StartAtHome();
        RunCommands("skip_stage_to 3");
        // The command's 3 leads to the stage with the Id 2, which is also at index 2 of the
        // collection below.
        Until(() => User.ChallengeCollectionData.ChallengeCollection[0].CurrentStage?.Id == 2, "the third stage");
        EndGame();
        ChangeContent("en/challenge.amf", static careers =>
        {
            foreach (var stage in careers.Content.Values.First()["stages"].ToList())
            {
                // Repeats the last task of each stage: A, B, C becomes A, B, C, C. The finished
                // stages thus hold a task that the player's saved progress knows nothing about.
                stage["tasks"].Add(stage["tasks"].ToList()[^1]);
            }
        });
        StartAtHome();
        ScreenType.Quests.Open();
        Press(ScreenType.Quests, ButtonRole.Challenge);
        StepSeconds(1f);
        var stages = User.ChallengeCollectionData.ChallengeCollection[0].StageCollection;
        // Inactive instances are left out, because the container can keep rows that aren't shown.
        var rows = WaitFor(ScreenType.Quests).GetContainer(ContainerRole.ChallengeItems)!.Instances.FindAll(static item => item.IsActive)
            .ConvertAll(static item => item.Get<ReferenceView>()!);
        Assert.Equal(stages[2].TaskCollection.Select(static task => task.Title), rows.Select(static row => row.GetText(TextRole.Description)!.Value));
        Assert.Equal(StateRole.Active, rows[0].LastState);
        // The task added to the stage before must count as finished; otherwise, that stage would
        // be open again.
        Assert.Equal(stages[1].TaskCollection.Count, stages[1].GetFinishedTasksNum());
        Assert.Empty(Errors);
    }

    /// <param name="isClosed">
    /// Whether the game is closed while the server restarts. Otherwise, the player is still choosing or swapping cards.
    /// </param>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_paid_chest_arrives_by_letter_if_such_chests_now_open_at_once(bool isClosed)
    {
        StartAtHome();
        RunCommands("set_rating 5000", $"set_money {(int)MoneyId.Gems} 5000");
        Until(() => User.Gems.Value == 5000, "money");
        var item = User.Storage.MobileBankItems.Values.First(static item => item.Behaviour is BehaviourE.choice or BehaviourE.replace);
        Buy(item.Id);
        // Noted before the content changes, to compare with the letter later. Bonuses that aren't
        // cards become null on both sides, so their number is compared too.
        var cards = User.BankLootboxesInProgress[item.Id].Bonuses.Select(static bonus => bonus.DataAs<Bonus.BonusCard>()?.CardId?.Id).ToList();
        // The ids of the letters that are already there, so that the new one can be told apart.
        var letters = User.MailBox.ConvertAll(static letter => letter.LetterId);
        EndGame();
        // Nothing here opens the reward window. The game comes to it by itself after the start, as
        // the chest is still in progress.
        StartGame();
        WaitFor(ScreenType.Reward);

        // The key closes the explanation of how to swap cards.
        StepSeconds(3f);
        Strike(Key.Escape);
        if (isClosed)
        {
            EndGame();
        }

        // Without a behaviour, the chest no longer asks the player to choose or replace cards.
        // Single makes the test fail if the id is missing or occurs twice.
        ChangeContent("en/mobileBankItems.amf", items => items.Content.Values.Single(other => other.GetInt("id") == item.Id).Unset("behaviour"));
        if (isClosed)
        {
            StartAtHome();
        }
        else
        {
            // Minimising the game for one step and restoring it leads to the new connection that
            // the next wait looks for in the log.
            Stage.IsMinimized = true;
            Step();
            Stage.IsMinimized = false;
            Until(() => Log.Contains("#esrv# OnReconnectAuthSuccess"), "the connection");
            // The clicks are repeated at each poll, and the null-conditional calls skip a window
            // or button that isn't there, so it doesn't matter which step the player had reached.
            Until(
                () =>
                {
                    // The player tries to take the chest. The window must not keep them.
                    Window.GetWindow(ScreenType.Reward)?.GetButton(ButtonRole.Skip)?.Button.Click();
                    Window.GetWindow(ScreenType.Reward)?.GetInnerRef(InnerRefRole.ChoiceLeftCard)?.GetButton(ButtonRole.Item)?.Button.Click();
                    return !ScreenType.Reward.IsOpened();
                },
                "the way home");
        }

        WaitFor(ScreenType.Home);
        Assert.Empty(User.BankLootboxesInProgress);
        var letter = Assert.Single(User.MailBox, letter => !letters.Contains(letter.LetterId));
        // Both lists are sorted, since the letter may name the same cards in another order.
        Assert.Equal(cards.Order(), letter.BonusList.Select(static bonus => bonus.DataAs<Bonus.BonusCard>()?.CardId?.Id).Order());
        var before = CountCards();
        new GetRewardLetterCommand(letter.LetterId).Send();
        Until(() => CountCards() > before, "the cards");

        // The player can buy chests in which they choose cards again.
        Buy(User.Storage.MobileBankItems.Values.First(other => other.Id != item.Id && other.Behaviour is BehaviourE.choice or BehaviourE.replace).Id);
    }

    /// <summary>
    /// The event was made longer after its end. It would still be running now if the server hadn't started another one.
    /// </summary>
    [Fact]
    public void An_event_that_the_server_has_ended_is_not_shown_in_place_of_the_running_one()
    {
        StartAtHome();
        // Starts from an empty list, so that the expected lists hold just the two events sent
        // below.
        User.AdventureCollection.Clear();
        var (running, ended) = (User.Storage.Adventures.Values.First(), User.Storage.Adventures.Values.Last());
        Streams.Raise(SyncEvent.UpdateUserInfo, new Amf
        {
            ["adventures"] = new Amf { [$"{running.Id}"] = Describe(hours: 1, openStages: 1), [$"{ended.Id}"] = Describe(hours: 2, openStages: 0) },
        });
        // The running event comes first and has a current stage. The other began an hour earlier
        // and has no open stage, so its CurrentStage is null.
        Assert.Equal([(running.Id, true), (ended.Id, false)], Events());

        // This message names just one event and leaves it without an open stage. The other must
        // stay in the list and must not become the running one.
        Streams.Raise(SyncEvent.UpdateUserInfo, new Amf { ["adventures"] = new Amf { [$"{running.Id}"] = Describe(hours: 1, openStages: 0) } });
        Assert.Equal([(running.Id, false), (ended.Id, false)], Events());

        // The start is counted back from the test's clock, in Unix seconds, so the age of an event
        // doesn't depend on when the test runs.
        Amf Describe(int hours, int openStages) => new()
        {
            ["startTime"] = (double)Clock.GetUtcNow().AddHours(-hours).ToUnixTimeSeconds(),
            ["openStages"] = openStages,
            ["stages"] = new Amf { ["1"] = Amf.NewArray() },
        };

        List<(int Id, bool IsRunning)> Events() => User.AdventureCollection.ConvertAll(static adventure => (adventure.Id, adventure.CurrentStage != null));
    }

    /// <summary>The build refuses a higher number of decks, because their buttons wouldn't fit.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Players_can_select_each_deck_even_if_they_have_as_many_as_authors_can_give_them(bool isWide)
    {
        var most = GetHighest(nameof(GameSettings.DeckCount));
        // Changed before the game starts, so that both the server and the player's decks begin
        // with the new number.
        ChangeContent("all/gameSettings.amf", settings => settings["deckCount"] = most);
        IsWide = isWide;
        StartAtHome();
        SelectEach(ScreenType.Home);
        MainMenuTabs.Deck.Activate();
        WaitFor(ScreenType.Deck);
        SelectEach(ScreenType.Deck);

        void SelectEach(ScreenType screen)
        {
            StepSeconds(0.5f);
            // Counting down makes each click a real change. With 5 decks, the clicks select 4, 3,
            // 2, 1 and 0; the next screen then begins at deck 0 and its first click selects 4
            // again.
            for (var deck = most - 1; deck >= 0; deck--)
            {
                // Looked up again for each deck, because a selection may rebuild the buttons.
                var buttons = Window.GetWindow(screen)!.GetContainer(ContainerRole.DeckButtons)!.Instances.FindAll(static button => button.ActiveSelf);
                Assert.InRange(ScriptedHand.PlaceOf(buttons[deck]).X, 0f, Stage.Size.X);
                var click = new ScriptedHand(Stage).Click(buttons[deck]);
                Until(() => click.IsCompleted, "the click");
                Assert.Equal((most, deck), (buttons.Count, User.DeckIndex.Value));
            }
        }
    }

    /// <summary>The build refuses larger decks, because their last cards would be hidden.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Each_card_of_a_deck_can_be_touched_even_if_decks_are_as_large_as_authors_can_make_them(bool isWide)
    {
        var most = GetHighest(nameof(GameSettings.DeckSize));
        ChangeContent("all/gameSettings.amf", settings => settings["deckSize"] = most);
        IsWide = isWide;
        StartAtHome();
        // The enlarged deck can be full only if the player owns enough cards, which this command
        // provides.
        RunCommands("all_cards");
        HearAll();
        EndGame();
        StartAtHome();
        MainMenuTabs.Deck.Activate();
        var cards = WaitFor(ScreenType.Deck).GetContainer(ContainerRole.Plate)!.Instances.FindAll(static card => card.ActiveSelf);
        StepSeconds(1f);
        Assert.Equal(most, cards.Count);
        // The topmost element at the card's place must belong to that card. A neighbour or panel
        // that covers it fails the check, and so does a place where nothing is hit.
        Assert.All(cards, card => Assert.True(Stage.Pointers.Top(ScriptedHand.PlaceOf(card))?.IsUnder(card)));
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    /// <summary>Returns the highest value of a setting that the build accepts.</summary>
    private static int GetHighest(string setting) =>
        (int)typeof(GameSettings).GetField(setting)!.GetCustomAttribute<AtMostAttribute>()!.Highest;

    /// <summary>
    /// Returns only when the reply has put the chest into BankLootboxesInProgress, so callers can
    /// look it up by the item's id right away.
    /// </summary>
    private void Buy(int item)
    {
        new PurchaseBankItemCommand(item) { OnSuccess = reply => User.UpdateBankChests(reply["data"]["bankChests"], isPurchasedNow: true) }.Send();
        Until(() => User.BankLootboxesInProgress.ContainsKey(item), "the chest");
    }
}
