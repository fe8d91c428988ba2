using Kesh.Content;
using Kesh.Server.Game;

namespace Kesh.Server.Commands.Fights;

/// <summary>Results of fights. Each is booked once, however often it comes.</summary>
internal sealed class FightCommands(Storage storage)
{
    public void Register(CommandTable table) => table.AddKept("fightFinish", Finish);

    /// <summary>The reward screens only show what was won: the state in the reply is what the player gets.</summary>
    private void Finish(Call call)
    {
        var result = new FightBooking(call, storage).Book();
        call.Push("fightResult", result);
        call.Data["bonusLog"] = result["bonusLog"];
        call.StateWithinReply = true;
    }
}
