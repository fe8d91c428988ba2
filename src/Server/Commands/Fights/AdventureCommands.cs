using Kesh.Content;
using Kesh.Server.Accounts;
using Kesh.Server.Game;

namespace Kesh.Server.Commands.Fights;

/// <summary>What a run costs. What it brings comes with its fights.</summary>
internal sealed class AdventureCommands(Storage storage)
{
    public void Register(CommandTable table)
    {
        table.Add("adventureStart", call => new AdventureRuns(call, storage).Start(call.Request.GetInt("itemId")));
        table.Add("adventureDeckReroll", Reroll);
    }

    /// <summary>The game has taken the price already, and draws anew by itself.</summary>
    private void Reroll(Call call)
    {
        var player = new Player(call.State, storage);
        var cost = storage.AdventureSettings.RerollCost.Data;
        if (cost.MoneyType is not { } type || player.GetMoney(type.Code) < cost.Money)
        {
            throw new Refusal("NO_MONEY");
        }

        player.SpendMoney(type.Code, cost.Money, call.Now);
        call.GameKnows("money");
    }
}
