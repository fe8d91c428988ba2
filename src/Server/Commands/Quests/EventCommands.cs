using Kesh.Content;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Quests;
using Kesh.Server.Rewards;

namespace Kesh.Server.Commands.Quests;

/// <summary>Gives the rewards of challenges and adventures.</summary>
internal sealed class EventCommands(Storage storage)
{
    public void Register(CommandTable table)
    {
        table.Add("challengeFinishQuest", call => GiveForChallenge(call, book =>
            book.TakeTask(call.Request.GetInt("challengeId"), call.Request.GetInt("stageNum"), call.Request.GetInt("taskIndex"))));
        table.Add("challengeCollectReward", call => GiveForChallenge(call, book =>
            book.TakeStage(call.Request.GetInt("challengeId"), call.Request.GetInt("stageNum"))));
        table.Add("adventureFinishQuest", call => GiveForAdventure(call, book =>
            book.TakeTask(call.Request.GetInt("adventureId"), call.Request.GetInt("stage"), call.Request.GetInt("taskId"))));
        table.Add("adventureCollectReward", call => GiveForAdventure(call, book =>
            [book.TakeForPoints(call.Request.GetInt("adventureId"), call.Request.GetInt("points"))]));
    }

    private void GiveForChallenge(Call call, Func<ChallengeBook, Content.Economy.Bonus> take)
    {
        var player = new Player(call.State, storage);
        var book = new ChallengeBook(player, storage);
        var reward = take(book);

        // The next stage starts before the reward is given, because opening a chest from the reward counts for that
        // stage.
        book.Renew(call.Now);
        RewardGiver.Answer(call, player, storage, rewards => rewards.Give(reward));

        // The player may already have reached the goal of the next task.
        new QuestBook(player, storage).Count();
        call.Answer("challenges");
    }

    /// <summary>
    /// Gives the rewards of an adventure. The command's results contain the new state of the adventures. The game adds
    /// the rewards itself, and receives the new totals later.
    /// </summary>
    private void GiveForAdventure(Call call, Func<AdventureBook, List<Content.Economy.Bonus>> take)
    {
        var player = new Player(call.State, storage);
        var reward = take(new AdventureBook(player, storage));
        RewardGiver.Answer(call, player, storage, rewards => reward.ForEach(rewards.Give));
        call.Answer("adventures");
    }
}
