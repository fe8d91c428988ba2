/*
 * Plays a test player through events on content whose first event the constructor gives a fixed
 * task and rewards, so that the expected amounts are known. Each test sends commands, moves the
 * player's clock or restarts its server, and then compares the state: progress of the task, money
 * and mail. SetOut makes progress in the task, and Refused expects an error. xUnit creates the
 * class anew for each test, so each one begins with the constructor's setup.
 */
using Kesh.Content.Adventure;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server;

/// <summary>
/// Tests the commands for events and adventure runs. Some come twice, too early, for the wrong event or after a restart
/// of the server.
/// </summary>
public sealed class EventCommandTests : IDisposable
{
    /// <summary>
    /// Key of the event points in the state's money. Rewards made with MoneyId.EventPoints are read
    /// back under it.
    /// </summary>
    private const int EventPoints = 5;

    /// <summary>
    /// Keeps the player's data, so that a repeated command can still be recognised after
    /// RestartServer.
    /// </summary>
    private readonly string _file = Path.GetTempFileName();
    private readonly TestPlayer _player;
    private readonly Adventures _fair;
    private readonly int _task;

    /// <summary>
    /// The first event begins. It has a task with three levels, to start 1, 3 and 6 runs, and two rewards, for 20 and
    /// 50 points.
    /// </summary>
    public EventCommandTests()
    {
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        storage.UseEvents();
        _fair = storage.Adventures.Values.First();
        _task = _fair.Stages[0].Tasks[0];
        // Each pair holds a number of runs and the event points for them. Runs add up over the
        // levels: after the level for 3 runs, only 3 more are needed for the one for 6.
        storage.AdventureTasks[_task].Stages = [.. new[] { (1, 10), (3, 20), (6, 40) }.Select(step => new AdventureTasks.StageStruct(storage, new Amf())
        {
            Target = new TargetQuests(storage, new Amf { ["statisticId"] = "ADVENTURE_START", ["value"] = step.Item1, ["objectId"] = "adventure" }),
            Reward = [storage.CreateMoney(MoneyId.EventPoints, step.Item2)],
        })];
        _fair.Progress =
        [
            new(storage, new Amf()) { Points = 20, Reward = storage.CreateMoney(MoneyId.Gold, 150) },
            new(storage, new Amf())
            {
                Points = 50, Reward = new Bonus(storage, new Amf { ["choice"] = "lootbox", ["lootboxId"] = storage.Lootboxes.Keys.First() }),
            },
        ];
        // The player comes after the changes to the content, so that its event already has the
        // task and rewards from above.
        _player = new(storage, file: _file);
        _player.State["rating"] = _player.State["ratingMax"] = storage.GetTopRating();
        _player.Ask("fp");
    }

    /// <summary>
    /// Looks the event up anew at each use, so it shows the state after the latest command or
    /// restart.
    /// </summary>
    private Amf Running => _player.State["adventures"][$"{_fair.Id}"];

    public void Dispose()
    {
        // The player goes first, because Windows doesn't delete a file that is still open.
        _player.Dispose();
        File.Delete(_file);
    }

    /// <summary>
    /// The repeat must be recognised by the running server and also by one that has just restarted.
    /// The second "fightStarted" is a new command, but the task must still count a single run.
    /// </summary>
    [Fact]
    public void A_repeated_adventure_start_uses_up_only_one_map()
    {
        var settings = _player.Storage.AdventureSettings;
        var map = settings.CurrencyItem!.Id;
        _player.Ask("adventureStart", ("itemId", map));
        _player.AskAgain("adventureStart", ("itemId", map));
        _player.RestartServer();
        _player.AskAgain("adventureStart", ("itemId", map));
        _player.Ask("fightStarted", ("type", "adventure"));
        _player.Ask("fightStarted", ("type", "adventure"));
        Assert.Equal(new Player(_player.State, _player.Storage).GetSkill(settings.CurrencySkillLimit!.Code) - 1, _player.State["items"].GetInt($"{map}"));
        Assert.Equal(1, Running["stages"]["1"][$"{_task}"].GetInt("value"));
    }

    [Fact]
    public void Event_rewards_are_given_once_and_not_too_early()
    {
        (string, Amf)[] task = [("adventureId", _fair.Id), ("stage", 1), ("taskId", _task)];
        (string, Amf)[] points = [("adventureId", _fair.Id), ("points", 20)];
        Refused("adventureFinishQuest", task);
        Refused("adventureCollectReward", points);
        SetOut();
        // One run has finished the first level, but a wrong stage, another event or unknown ids
        // must not lead to its reward.
        Refused("adventureFinishQuest", ("adventureId", _fair.Id), ("stage", 2), ("taskId", _task));
        Refused("adventureFinishQuest", ("adventureId", _player.Storage.Adventures.Keys.Last()), ("stage", 1), ("taskId", _task));
        Refused("adventureFinishQuest", ("adventureId", 99), ("stage", -1), ("taskId", 99));

        Assert.Equal(["adventures", "bonusLog"], _player.Ask("adventureFinishQuest", task)["data"].Content.Keys.Order());
        // The repeat gets a reply but no second payment. Sent as a new command, the same request
        // is refused, because the next level needs 3 runs and there was only one. So the points
        // stay at 10.
        _player.AskAgain("adventureFinishQuest", task);
        Refused("adventureFinishQuest", task);
        Assert.Equal(10, _player.State["money"].GetInt($"{EventPoints}"));

        // Sets the points to exactly the 20 that the first reward needs, without further runs.
        _player.State["money"][$"{EventPoints}"] = 20;
        var gold = _player.State["money"].GetInt("2");
        _player.Ask("adventureCollectReward", points);
        _player.RestartServer();
        _player.AskAgain("adventureCollectReward", points);
        Refused("adventureCollectReward", points);
        // The number must be that of an existing reward. There is none for 21 points.
        Refused("adventureCollectReward", ("adventureId", _fair.Id), ("points", 21));
        Assert.Equal(gold + 150, _player.State["money"].GetInt("2"));
    }

    [Fact]
    public void An_event_closes_at_its_end_however_often_the_game_asks()
    {
        // Before the end, the command must leave the event open.
        _player.Ask("adventureClose");
        Assert.Equal(1, Running.GetInt("openStages"));
        _player.Clock.Now += _fair.Duration;
        _player.Ask("adventureClose");
        // The second request arrives when the next event is already open, and must not close that
        // one.
        _player.Ask("adventureClose");
        Assert.Equal(0, Running.GetInt("openStages"));
        Assert.Equal(1, _player.State["adventures"][$"{_player.Storage.Adventures.Keys.ElementAt(1)}"].GetInt("openStages"));
        Refused("adventureFinishQuest", ("adventureId", _fair.Id), ("stage", 1), ("taskId", _task));
    }

    [Fact]
    public void An_event_comes_back_only_after_a_pause_as_long_as_itself()
    {
        // Otherwise another event would follow this one, as in the test above. The keys are copied
        // to a list because the loop removes entries.
        foreach (var other in _player.Storage.Adventures.Keys.Where(id => id != _fair.Id).ToList())
        {
            _player.Storage.Adventures.Remove(other);
        }

        // The steps add up. The event is closed after one duration, still closed one second before
        // two durations, and open again at exactly two.
        foreach (var (time, stages) in new[] { (_fair.Duration, 0), (_fair.Duration - TimeSpan.FromSeconds(1), 0), (TimeSpan.FromSeconds(1), 1) })
        {
            _player.Clock.Now += time;
            _player.Ask("fp");
            Assert.Equal(stages, Running.GetInt("openStages"));
        }
    }

    [Fact]
    public void Progress_made_while_a_reward_waits_counts_for_the_next_level_of_the_task()
    {
        for (var run = 0; run < 4; run++)
        {
            SetOut();
        }

        // The value stops at the goal while a reward waits, but all 4 runs are remembered. Against
        // the next goal of 3 they finish the level at once, and against 6 they leave it at 4 with
        // status 1, unfinished.
        var task = Running["stages"]["1"][$"{_task}"];
        Assert.Equal((1, 1, 2), (task.GetInt("value"), task.GetInt("goal"), task.GetInt("status")));
        TakeTask();
        Assert.Equal((3, 3, 2), (task.GetInt("value"), task.GetInt("goal"), task.GetInt("status")));
        TakeTask();
        Assert.Equal((4, 6, 1), (task.GetInt("value"), task.GetInt("goal"), task.GetInt("status")));

        void TakeTask()
        {
            Assert.False(_player.Ask("adventureFinishQuest", ("adventureId", _fair.Id), ("stage", 1), ("taskId", _task)).ContainsKey("err"));
            // Reads the task again, in case the command has put a new object into the state.
            task = Running["stages"]["1"][$"{_task}"];
        }
    }

    [Fact]
    public void Uncollected_event_rewards_are_sent_by_mail_when_the_event_ends()
    {
        // The player starts three runs and so finishes two steps of a task, which give 30 points. Together with the 25
        // points below, this is enough for two rewards: gold and a chest.
        for (var run = 0; run < 3; run++)
        {
            SetOut();
        }

        // The player has already taken a third reward.
        _fair.Progress.Insert(0, new(_player.Storage, new Amf()) { Points = 5, Reward = _player.Storage.CreateMoney(MoneyId.Gems, 7) });
        _player.State["money"][$"{EventPoints}"] = 25;
        _player.Ask("adventureCollectReward", ("adventureId", _fair.Id), ("points", 5));
        _player.Clock.Now += _fair.Duration;
        _player.Ask("adventureClose");
        _player.Ask("fp");
        Assert.Equal(0, _player.State["money"].GetInt($"{EventPoints}"));
        var (key, letter) = Assert.Single(_player.State["mail"].Content, static letter => letter.Value.GetInt("mailId") == (int)Letters.EventIsOver);
        // Gold for 20 points and the chest for 50. The gems are missing because they were
        // collected before the end.
        Assert.Equal(["money", "lootbox"], letter["bonusLog"].ToList().Select(static entry => entry.GetString("choice")));
        var gold = _player.State["money"].GetInt("2");
        Assert.False(_player.Ask("getRewardLetter", ("key", key)).ContainsKey("err"));
        // Only a lower limit, because the letter also contains a chest, and the test doesn't fix
        // what is in it.
        Assert.InRange(_player.State["money"].GetInt("2"), gold + 150, int.MaxValue);
    }

    /// <summary>
    /// Begins one run. Each call adds 1 to the progress of the task.
    /// </summary>
    private void SetOut()
    {
        _player.Ask("adventureStart", ("itemId", 0));
        _player.Ask("fightStarted", ("type", "adventure"));
    }

    /// <summary>
    /// Sends a new command, not a repeat, and accepts any error text.
    /// </summary>
    private void Refused(string name, params (string Key, Amf Value)[] fields) =>
        Assert.NotEqual("", _player.Ask(name, fields).GetString("err"));
}
