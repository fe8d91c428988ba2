using System.Security.Cryptography;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;

namespace Kesh.Server.Commands.Fights;

/// <summary>Finding an opponent.</summary>
internal sealed class MatchingCommands(Storage storage)
{
    /// <summary>The player's own seat is Blue. Ids below those of players are seats of bots.</summary>
    private const int BotSeat = 2;

    public void Register(CommandTable table) => table.Add("matchingStart", Start);

    /// <summary>A seat with a bot makes the game play the duel by itself: nobody else is needed.</summary>
    private void Start(Call call)
    {
        var players = new Amf
        {
            ["1"] = new Amf { ["uid"] = (int)call.Account.Uid, ["teamId"] = 1, ["order"] = 0 },
            ["2"] = new Amf { ["uid"] = BotSeat, ["teamId"] = 2, ["order"] = 0, ["botId"] = FindBot(call) },
        };
        call.PushAfterwards("matchingSuccess", new Amf
        {
            ["roomId"] = $"duel-{call.Account.Uid}-{call.Now.ToUnixTimeMilliseconds()}",
            ["region"] = "local",
            ["seed"] = RandomNumberGenerator.GetInt32(1, int.MaxValue),
            ["players"] = players,
        });
    }

    /// <summary>Any of the league's, so that opponents change.</summary>
    private int FindBot(Call call)
    {
        var bots = storage.FindMyLeague(new Player(call.State, storage))?.Bots.FindAll(entry => entry.Bot != null);
        return bots is { Count: > 0 } ? bots[Random.Shared.Next(bots.Count)].Bot!.Id : call.State.GetInt("botId");
    }
}
