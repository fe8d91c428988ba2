using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Game;

namespace Kesh.Server.Commands.Fights;

/// <summary>Results of fights. Each is booked once, however often it comes.</summary>
internal sealed class FightCommands(Storage storage)
{
    public void Register(CommandTable table) => table.Add("fightFinish", Finish);

    private void Finish(Call call)
    {
        // A result that was kept on the device comes again under another number after a restart.
        var hidden = call.Account.Hidden;
        var fingerprint = ResultFingerprint.Of(call.Request);
        if (hidden.GetString("lastFight") != fingerprint)
        {
            hidden["lastFight"] = fingerprint;
            hidden["lastFightResult"] = new FightBooking(call, storage).Book();
        }

        Report(call, hidden["lastFightResult"]);
    }

    /// <summary>The reward screens only show what was won: the snapshot before them is what the player gets.</summary>
    private static void Report(Call call, Amf result)
    {
        call.Tell(FightBooking.Touched);
        call.Push("fightResult", result);
        call.Data["bonusLog"] = result["bonusLog"];
    }
}
