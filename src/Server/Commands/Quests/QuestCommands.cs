using Kesh.Content;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Quests;
using Kesh.Server.Rewards;

namespace Kesh.Server.Commands.Quests;

/// <summary>Quests advance by what players do elsewhere; here they get new ones and their rewards.</summary>
internal sealed class QuestCommands(Storage storage)
{
    public void Register(CommandTable table)
    {
        // New quests have come by themselves with the time: the game only needs to hear of them,
        // and sets its clock by them when the reply comes.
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
