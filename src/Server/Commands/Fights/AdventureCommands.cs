using Kesh.Content;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Shop;

namespace Kesh.Server.Commands.Fights;

/// <summary>
/// Handles what players pay for adventure runs: treasure maps, and the price for drawing other decks or modifiers. The
/// rewards are given when the battles of the run end.
/// </summary>
internal sealed class AdventureCommands(Storage storage)
{
    public void Register(CommandTable table)
    {
        table.Add("adventureStart", call => new AdventureRuns(call, storage).Start(call.Request.GetInt("itemId")));
        table.Add("adventureDeckReroll", Reroll);
    }

    /// <summary>
    /// Takes the price for drawing other decks or modifiers. The game makes the draw itself, and has already taken the
    /// price from its own state.
    /// </summary>
    private void Reroll(Call call)
    {
        Till.Pay(call, new Player(call.State, storage), storage, storage.AdventureSettings.RerollCost);
        call.GameKnows("money");
    }
}
