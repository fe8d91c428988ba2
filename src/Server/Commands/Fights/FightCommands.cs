using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Rewards;

namespace Kesh.Server.Commands.Fights;

/// <summary>
/// Applies the results of battles to the players' data. Each result counts once, even if it is sent several times.
/// </summary>
internal sealed class FightCommands(Storage storage)
{
    public void Register(CommandTable table)
    {
        table.Add("fightStarted", Start);
        table.AddKept("fightFinish", Finish);
    }

    /// <summary>
    /// Starts a battle. Players can switch between their decks at any time, so the deck that they fight with is set
    /// here.
    /// </summary>
    private void Start(Call call)
    {
        RefuseUnknownType(call);
        var index = call.Request.GetInt("deckIndex");
        if (index >= 1 && index <= new Player(call.State, storage).DeckCount)
        {
            call.State["deckIndex"] = index;
        }

        OpenFight.Begin(call.Account, storage, call.Request);
        if (call.IsFromBeforeServer)
        {
            // The command was queued for the previous server, and that server's rooms no longer exist. A battle that
            // needed one must not count as lost.
            OpenFight.Forgive(call.Account, hasGameLived: true);
        }

        if (call.Request.GetString("type") == "adventure")
        {
            var runs = new AdventureRuns(call, storage);
            runs.BeginMatch();
            OpenFight.Join(call.Account, runs.Current);
        }
    }

    /// <summary>
    /// Applies a battle's result. The changed state is sent within the reply, because the game doesn't add these
    /// rewards to its state itself.
    /// </summary>
    private void Finish(Call call)
    {
        RefuseUnknownType(call);
        if (!Enum.IsDefined((FightResultType)call.Request.GetInt("battleResult")))
        {
            throw new Refusal("WRONG_RESULT");
        }

        var fight = OpenFight.Find(call.Account, storage, call.Request);
        var result = fight?.Result;
        if (result == null)
        {
            var isLeft = call.Request.GetBool("isEscaper");
            fight?.TakeBackFine();

            // A newcomer who leaves a lesson loses nothing.
            result = (isLeft && fight is { IsLesson: true }) || !IsInTime(call) ? new FightBooking(call, storage).Void() : Book(call, fight?.AdventureRun);
            fight?.End(result, isLeft);
        }

        call.Push("fightResult", result);
        call.Data["bonusLog"] = result["bonusLog"];
        call.StateWithinReply = true;
    }

    private static void RefuseUnknownType(Call call)
    {
        if (call.Request.GetString("type") is not ("duel" or "coop" or "adventure"))
        {
            throw new Refusal("WRONG_FIGHT");
        }
    }

    /// <summary>
    /// Returns false if the player's results come faster than real battles can end. Otherwise, counts the battle
    /// towards this limit.
    /// </summary>
    private static bool IsInTime(Call call)
    {
        if (call.Account.FightPay.Take(call.Uptime) is { } rest)
        {
            call.Account.FightPay = rest;
            return true;
        }

        Log.Warning($"#server# The player {call.Account.Uid} tells results faster than anybody can fight: this one brings nothing");
        return false;
    }

    /// <param name="run">The adventure run in which the battle started; null if it isn't known.</param>
    private Amf Book(Call call, AdventureRun? run)
    {
        var result = new FightBooking(call, storage).Book();
        if (call.Request.GetString("type") == "adventure"
            && new AdventureRuns(call, storage).PayForMap((FightResultType)call.Request.GetInt("battleResult"), run) is { } buried)
        {
            result["treasureMapBonus"] = buried;
        }

        PayForVideo(call, result);
        return result;
    }

    private void PayForVideo(Call call, Amf result)
    {
        var kind = call.Request.GetString("type") switch
        {
            // A player who leaves a duel keeps the extra reward for the next one.
            "duel" when !call.Request.GetBool("isEscaper") => FightVideos.Duel,
            "adventure" => FightVideos.Adventure,
            _ => null,
        };
        if (kind != null && new FightVideos(call.State, storage).Pay(kind, new Player(call.State, storage), call.Now) is { } bonus)
        {
            result["videoBonus"] = bonus;
        }
    }
}
