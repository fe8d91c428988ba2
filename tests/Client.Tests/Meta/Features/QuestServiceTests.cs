/*
 * Drives the quest and challenge controllers through the events that the windows raise, with an
 * online player whose account the tests can arrange on the server's side. Each test changes the
 * state, raises an event and then compares the client's data, the sent commands and the server's
 * errors. A restart follows where a result must also hold on the server. Since the events travel
 * through static streams, each test has to dispose its subscriptions and controllers.
 */
using Kesh.Client.Meta.Features.Quests;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Tests.User;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Quests;
using Kesh.Client.User.Rewards;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Net.Commands;
using R3;

namespace Kesh.Client.Tests.Meta.Features;

/// <summary>Tests the services between the quests window and the real server.</summary>
public sealed class QuestServiceTests : IDisposable
{
    private readonly OnlinePlayer _online = new();
    private readonly CompositeDisposable _subscriptions = [];
    private readonly QuestController _quests;
    private readonly ChallengeController _challenges;
    /// <summary>
    /// Counts QuestsUpdated events. Tests set it to zero just before the step that they measure.
    /// </summary>
    private int _drawn;

    public QuestServiceTests()
    {
        _quests = new QuestController(_online.Storage, User, _online.Time);
        _challenges = new ChallengeController(_online.Storage, User, _online.Rewards);
        _quests.Initialize();
        _challenges.Initialize();
        // Subscribes after both controllers are initialised, so events raised during their start
        // aren't counted.
        _subscriptions.Add(Streams.Subscribe(SyncEvent.QuestsUpdated, () => _drawn++));
    }

    private UserInfo User => _online.User;

    public void Dispose()
    {
        // Subscriptions and controllers go before the player, because they work on its data and
        // would otherwise still listen to the shared streams.
        _subscriptions.Dispose();
        _quests.Dispose();
        _challenges.Dispose();
        _online.Dispose();
    }

    [Fact]
    public void A_quests_reward_is_given_once_and_remains_after_a_restart()
    {
        var id = Complete();
        var before = Holdings();
        var taken = 0;
        // The cast makes the payload a tuple with an Action. By itself the lambda would count as a
        // Func<int>, because taken++ has a value.
        Streams.Raise(UiEvent.TakeQuest, (id, (Action?)(() => taken++)));
        Assert.Equal(QuestInfo.QuestStatus.Finished, User.Quests[id].Status);
        var after = Holdings();
        Assert.NotEqual(before, after);

        // The reward was taken already, so the game doesn't request it again. Then the test makes the game forget this.
        // The server refuses the second request, and the player must not see a second reward.
        Streams.Raise(UiEvent.TakeQuest, (id, (Action?)(() => taken++)));
        Assert.Empty(_online.Errors);
        User.Quests[id].Status = QuestInfo.QuestStatus.Complete;
        Streams.Raise(UiEvent.TakeQuest, (id, (Action?)(() => taken++)));
        // The callback has still run just once, and the one error is the server's refusal of the
        // third request.
        Assert.Equal((1, 1), (taken, _online.Errors.Count));
        // Taking a reward holds back updates of the list until this event. After it, a single
        // pushed change must cause exactly one redraw, which shows that the refusal left nothing
        // blocked.
        Streams.Raise(UiEvent.QuestsUpdateComplete);
        _drawn = 0;
        Push(id, 1);
        Assert.Equal(1, _drawn);

        _online.Restart();
        // The holdings after the restart must equal those after the first reward, so neither the
        // reward was lost nor a second one kept.
        Assert.Equal(after, Holdings());
    }

    [Fact]
    public void The_list_of_quests_isnt_updated_until_the_reward_has_been_seen()
    {
        var id = Complete();
        var other = User.Quests.Keys.First(known => known != id);
        using var silence = Streams.Subscribe<CommandBase>(SyncEvent.SendEsrvCommand, _ => { });
        Streams.Raise(UiEvent.TakeQuest, (id, (Action?)null));
        _drawn = 0;
        // Starts from 5 so that the pushed 3 is a visible change. The new value must arrive in
        // both Value and PrevValue although no redraw is announced yet.
        User.Quests[other].Value = 5;
        Push(other, 3);
        Assert.Equal((0, 3, 3), (_drawn, User.Quests[other].Value, User.Quests[other].PrevValue));
        // Releases the held update, which arrives as one event.
        Streams.Raise(UiEvent.QuestsUpdateComplete);
        Assert.Equal(1, _drawn);
    }

    [Fact]
    public void A_quest_can_be_exchanged_once_for_a_video()
    {
        var old = User.Quests.Values.First(quest => quest is { Status: QuestInfo.QuestStatus.Available, QuestStatic.CanReroll: true }).Id;
        var count = User.Quests.Count;
        // A cancelled video must leave the quest in place.
        using (WatchVideos(video => video.OnCanceled!))
        {
            Streams.Raise(UiEvent.ShowAdForQuestReroll, new QuestRerollContext(QuestController.RerollPlacement, old));
        }

        Assert.Contains(old, User.Quests.Keys);
        using (WatchVideos(video => video.OnRewarded!))
        {
            Streams.Raise(UiEvent.ShowAdForQuestReroll, new QuestRerollContext(QuestController.RerollPlacement, old));
        }

        Assert.DoesNotContain(old, User.Quests.Keys);
        Assert.Equal(count, User.Quests.Count);
        // Finds the replacement by its exchange counter. Single also fails if more than one quest
        // was exchanged.
        var other = User.Quests.Values.Single(quest => quest.Rerolled > 0).Id;
        _online.Restart();
        Assert.Equal(1, User.Quests[other].Rerolled);
        Assert.Equal(count, User.Quests.Count);

        // The new quest can't be exchanged again, so the server refuses.
        using (WatchVideos(video => video.OnRewarded!))
        {
            Streams.Raise(UiEvent.ShowAdForQuestReroll, new QuestRerollContext(QuestController.RerollPlacement, other));
        }

        Assert.Single(_online.Errors);
        // Restarting shows that the refused exchange didn't replace the quest on the server
        // either.
        _online.Restart();
        Assert.Contains(other, User.Quests.Keys);
    }

    [Fact]
    public void New_quests_are_requested_when_their_time_has_come()
    {
        // A tick before the time has come must send nothing.
        _quests.Tick();
        Assert.DoesNotContain("checkQuests", _online.Sent);
        _online.Pass(TimeSpan.FromDays(1));
        _quests.Tick();
        // The second tick comes after the request was sent and must not repeat it.
        _quests.Tick();
        Assert.Single(_online.Sent, "checkQuests");
    }

    /// <summary>
    /// The last task of a stage gives two rewards: its own and that of the whole stage. The player must get each of
    /// them once.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_challenge_gives_the_rewards_for_its_tasks_and_stages_even_if_the_server_refuses_at_first(bool isRefused)
    {
        var challenge = User.ChallengeCollectionData.ChallengeCollection[0];
        var stage = challenge.StageCollection[0];
        _online.Arrange(player =>
        {
            var tasks = Amf.NewArray();
            foreach (var task in stage.TaskCollection)
            {
                // The server's keys count from 1 while task ids count from 0, so task 0 is stored
                // under "1". All tasks have reached their goal, but the last one gets status 2 and
                // the others 3, which leaves one reward to take.
                tasks[$"{task.Id + 1}"] = new Amf { ["status"] = task == stage.TaskCollection[^1] ? 2 : 3, ["value"] = task.Goal };
            }

            player.State["challenges"] = new Amf
            {
                [$"{challenge.Id}"] = new Amf { ["stages"] = new Amf { ["1"] = new Amf { ["complete"] = 0, ["tasks"] = tasks } } }
            };
        });
        var given = new List<BonusInfo>();
        // The callback plays the part of the window: it notes the bonuses and passes them on to be
        // added to the player. It is also the moment between the task's reward and the stage's, so
        // the refusal is set up here.
        Streams.Raise(UiEvent.ChallengeFinishTask, new ChallengeFinishTaskInfo(stage.TaskCollection[^1], bonuses =>
        {
            given.AddRange(bonuses);
            Streams.Raise(UiEvent.ClientHandlerAddUserBonusList, bonuses);
            if (isRefused)
            {
                // On the server, the stage now counts as complete. The server therefore refuses the stage's reward for
                // now.
                _online.Account.State["challenges"][$"{challenge.Id}"]["stages"]["1"]["complete"] = 1;
            }
        }));
        Assert.NotEmpty(given);
        // Must hold after a refusal as well as after a success.
        Assert.False(User.ChallengeCollectionData.IgnoreUpdate);
        // A refusal must leave exactly one error, and the normal course none.
        Assert.Equal(isRefused ? 1 : 0, _online.Errors.Count);
        Streams.Raise(SyncEvent.ChallengeUpdateComplete, stage);
        if (isRefused)
        {
            // No window asks for the stage's reward a second time. After a minute, the server gives it by itself.
            var without = Holdings();
            _online.Pass(TimeSpan.FromMinutes(2));
            _online.Refresh();
            Assert.NotEqual(without, Holdings());
        }

        Assert.True(stage.IsCompleted);
        var after = Holdings();
        _online.Restart();
        // Compares what the client counted with what the server stored. A reward given twice on
        // one side would show up here.
        Assert.Equal(after, Holdings());
    }

    [Fact]
    public void A_player_who_clicks_two_tasks_of_a_challenge_in_turn_gets_each_reward_once()
    {
        var challenge = User.ChallengeCollectionData.ChallengeCollection[0];
        _online.Arrange(player =>
        {
            var stages = player.State["challenges"][$"{challenge.Id}"]["stages"];
            // Closes the first stage and opens the second with two tasks ready to be taken. The
            // server's stage "2" is index 1 in the client's collection.
            stages["1"]["complete"] = 1;
            stages["2"] = new Amf
            {
                ["complete"] = 0,
                ["tasks"] = new Amf { ["1"] = new Amf { ["status"] = 2, ["value"] = 1000 }, ["2"] = new Amf { ["status"] = 2, ["value"] = 1000 } },
            };
        });
        var tasks = challenge.StageCollection[1].TaskCollection;
        var given = new List<int>();

        // Commands that are sent within the answer to another one wait, so all clicks come before the first reward.
        new FastPingCommand
        {
            OnSuccess = _ =>
            {
                // Clicks both tasks twice in turn. The repeats come while the first requests are
                // still waiting, so status from an answer can't stop them yet.
                foreach (var clicked in (ReadOnlySpan<int>)[0, 1, 0, 1])
                {
                    Streams.Raise(UiEvent.ChallengeFinishTask, new ChallengeFinishTaskInfo(tasks[clicked], _ => given.Add(clicked)));
                }
            },
        }.Send();
        // Four clicks give two rewards, in the order of the first clicks, and the repeats don't
        // even cause an error on the server.
        Assert.Equal([0, 1], given);
        Assert.Empty(_online.Errors);
    }

    /// <summary>
    /// Ends each requested video at once by calling the callback that the test chose with the
    /// video's placement name. It works until disposed, so each using block decides the outcome of
    /// its own videos.
    /// </summary>
    private static CompositeDisposable WatchVideos(Func<VideoAdContext, Action<string>> choose) =>
        [Streams.Subscribe<VideoAdContext>(UiEvent.PlayVideoAd, video => choose(video)(video.PlacementName))];

    /// <summary>
    /// Raises the update event directly, so the client sees a change of the quest that the server's
    /// state doesn't contain.
    /// </summary>
    private static void Push(int id, int value) => Streams.Raise(SyncEvent.QuestIsUpdated, new Amf
    {
        ["questId"] = id, ["quest"] = new Amf { ["goal"] = 10, ["status"] = 1, ["value"] = value },
    });

    /// <summary>Describes the player's money, cards and points, so that a test can compare two moments.</summary>
    private string Holdings() => string.Join(
        ", ",
        User.Money.OrderBy(money => money.Key).Select(money => $"{money.Key}: {money.Value.Value}")
            .Concat(User.AvailCards.OrderBy(card => card.CardId).Select(card => $"card {card.CardId}: {card.Count}"))
            .Append($"points: {User.BattlePassScores.Value}"));

    /// <summary>
    /// Makes a daily quest that isn't premium ready for its reward by setting its status in the
    /// server's state, and returns its id. Later requests for the reward are then accepted by the
    /// server too.
    /// </summary>
    private int Complete()
    {
        var id = User.Quests.Values.First(quest => quest.QuestStatic is { IsPremium: false, Type.IsDaily: true }).Id;
        _online.Arrange(player => player.State["quests"][$"{id}"]["status"] = 2);
        return id;
    }
}
