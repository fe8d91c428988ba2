/*
 * Marks letters as read or deleted and pays out their rewards. Each handler gets its letter
 * through Find and edits that entry in place.
 */
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Rewards;

namespace Kesh.Server.Commands.Mail;

internal sealed class MailCommands(Storage storage)
{
    public void Register(CommandTable table)
    {
        table.Add("readLetter", call => Find(call)["read"] = 1);
        table.Add("deleteLetter", call => Find(call)["deleted"] = 1);
        table.Add("getRewardLetter", TakeReward);
    }

    private Amf Find(Call call) => new Mailbox(new Player(call.State, storage), storage).Find(call.Request.GetString("key"));

    private void TakeReward(Call call)
    {
        var letter = Find(call);
        // An empty bonus log is refused just like a reward already taken.
        if (letter.GetBool("earned") || letter["bonusLog"].AssocSize() == 0)
        {
            throw new Refusal("NO_REWARD");
        }

        // Set before the reward is given, so a repeated request is refused above.
        letter["earned"] = 1;
        RewardGiver.Answer(call, new Player(call.State, storage), storage, rewards => rewards.GiveLetter(letter["bonusLog"]));
    }
}
