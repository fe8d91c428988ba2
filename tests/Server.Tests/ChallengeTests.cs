/*
 * Checks when challenge tasks and stages open or count as done. Two tests move the player through
 * the career with commands and read the reply or the stored tasks, while the last one calls the
 * challenge book directly on a tiny state. Stages and tasks are numbered from 1 in commands and in
 * the state, but from 0 in the content's lists.
 */
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Month;
using Kesh.Server.Quests;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Server;

/// <summary>Tests when a player's challenges change.</summary>
public sealed class ChallengeTests : IDisposable
{
    private readonly TestPlayer _player = new(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")), isDev: true);

    public void Dispose() => _player.Dispose();

    [Fact]
    public void The_last_reward_of_a_challenge_opens_the_next_challenge()
    {
        _player.State["rating"] = _player.State["ratingMax"] = _player.Storage.GetTopRating();
        // Stages are numbered from 1, so their count is also the number of the last one.
        var last = _player.Storage.Challenges[1].Stages.Count;
        // Skipping to a stage finishes it and opens the one after it, so the last stage is now the
        // current one. The next command then completes its tasks.
        _player.Ask("skipCareerTo", ("stage", last - 1));
        _player.Ask("completeCareerStage");
        // The reward of each task is taken first, and only then the reward of the whole stage.
        for (var task = 1; task <= _player.Storage.Challenges[1].Stages[^1].Tasks.Count; task++)
        {
            _player.Ask("challengeFinishQuest", ("challengeId", 1), ("stageNum", last), ("taskIndex", task));
        }

        var told = _player.Ask("challengeCollectReward", ("challengeId", 1), ("stageNum", last))["data"]["challenges"];
        // The reply must contain the finished challenge as well as the one it opened.
        Assert.Equal(["1", "2"], told.Content.Keys);
        Assert.Equal(_player.Storage.Challenges[2].Stages[0].Tasks.Count, told["2"]["stages"]["1"]["tasks"].AssocSize());
    }

    /// <summary>
    /// The career asks for 20 upgrades. Players who can't make so many, or only after months, don't have to stay there.
    /// </summary>
    /// <param name="left">Number of upgrades that the player can still make.</param>
    [Theory]
    [InlineData(0, 20, 2)]
    [InlineData(19, 20, 2)]
    [InlineData(60, 0, 1)]
    public void A_task_for_more_upgrades_than_are_left_counts_as_done(int left, int value, int status)
    {
        // The goal is 20. With 19 upgrades left it is out of reach, so the value jumps to 20 and
        // the status changes. With 60 left, the task stays at 0.
        var storage = _player.Storage;
        var (upgrade, last) = (storage.ChallengeTasks.Keys.Max() + 1, storage.Challenges[1].Stages[^1]);
        storage.ChallengeTasks[upgrade] = new(storage, new Amf { ["id"] = upgrade, ["target"] = new Amf { ["statisticId"] = "CARD_UPGRADE", ["value"] = 1 } });
        // Must happen before the skip, so that the last stage opens with these two tasks. The
        // upgrade task is the second.
        last.Tasks = [last.Tasks[0], new(storage, new Amf { ["taskId"] = upgrade, ["goal"] = 20 })];
        _player.Ask("skipCareerTo", ("stage", storage.Challenges[1].Stages.Count - 1));
        // Takes the stage that was added last, which is the one just opened.
        var tasks = _player.State["challenges"]["1"]["stages"].Content.Values.Last()["tasks"];
        tasks["1"]["status"] = 3;
        // Leaves the player with exactly the given number of possible upgrades. The server notices
        // this during the next command.
        CardCollection.Complete(_player.State, storage, left);
        _player.Ask("fp");
        Assert.Equal((value, status), (tasks["2"].GetInt("value"), tasks["2"].GetInt("status")));
    }

    [Fact]
    public void Checking_a_challenge_without_tasks_does_not_change_the_players_data()
    {
        // The challenge has no stages at all, so there is nothing to count.
        var state = new Amf { ["challenges"] = new Amf { ["1"] = new Amf { ["stages"] = Amf.NewArray() } } };
        // Comparing the encoded data also reveals an added empty entry, which a look at single
        // values could miss.
        var before = state.Encode();
        new ChallengeBook(new Player(state, _player.Storage), _player.Storage).Count(new Done(TargetTypesE.LOOTBOXOPEN));
        Assert.Equal(before, state.Encode());
    }
}
