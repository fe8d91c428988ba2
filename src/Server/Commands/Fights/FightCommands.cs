using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Rewards;

namespace Kesh.Server.Commands.Fights;

/// <summary>Results of fights. Each is booked once, however often it comes.</summary>
internal sealed class FightCommands(Storage storage)
{
    public void Register(CommandTable table) => table.AddKept("fightFinish", Finish);

    /// <summary>The reward screens only show what was won: the state in the reply is what the player gets.</summary>
    private void Finish(Call call)
    {
        var result = new FightBooking(call, storage).Book();
        if (call.Request.GetString("type") == "adventure"
            && new AdventureRuns(call, storage).PayForMap((FightResultType)call.Request.GetInt("battleResult")) is { } buried)
        {
            result["treasureMapBonus"] = buried;
        }

        PayForVideo(call, result);
        call.Push("fightResult", result);
        call.Data["bonusLog"] = result["bonusLog"];
        call.StateWithinReply = true;
    }

    private void PayForVideo(Call call, Amf result)
    {
        var kind = call.Request.GetString("type") switch
        {
            "duel" => FightVideos.Duel,
            "adventure" => FightVideos.Adventure,
            _ => null,
        };
        if (kind != null && new FightVideos(call.State, storage).Pay(kind, new Player(call.State, storage), call.Now) is { } bonus)
        {
            result["videoBonus"] = bonus;
        }
    }
}
