using Kesh.Content;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Quests;
using Kesh.Server.Rewards;

namespace Kesh.Server.Commands.Quests;

/// <summary>
/// Sends players their new quests, and gives the rewards of finished ones. Progress in quests is counted by other
/// commands, such as the one that reports the end of a battle.
/// </summary>
internal sealed class QuestCommands(Storage storage)
{
    public void Register(CommandTable table)
    {
        // New quests have already been handed out before this command runs, so it only sends the state. The reply must
        // contain the state, because the game calculates the time of the next quests as soon as the reply arrives.
        table.Add("checkQuests", static call => call.StateWithinReply = true);
        table.Add("finishQuest", Finish);
    }

    private void Finish(Call call)
    {
        var player = new Player(call.State, storage);
        var quest = new QuestBook(player, storage).Take(call.Request.GetInt("questId"));
        RewardGiver.Answer(call, player, storage, rewards => rewards.Give(quest.BonusId));
    }
}
