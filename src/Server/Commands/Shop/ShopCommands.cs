using Kesh.Core.Amf3;
using Kesh.Server.Game;

namespace Kesh.Server.Commands.Shop;

/// <summary>Offers and purchases.</summary>
internal static class ShopCommands
{
    public static void Register(CommandTable table)
    {
        // The game asks right after the login and takes the list as it comes.
        table.Add("getCurrentOffers", call => call.Data["offers"] = call.State.ContainsKey("offers") ? call.State["offers"] : Amf.NewArray());
    }
}
