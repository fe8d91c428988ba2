using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;

namespace Kesh.Server.Commands.Shop;

/// <summary>Offers, purchases and the season's pass.</summary>
internal static class ShopCommands
{
    public static void Register(CommandTable table)
    {
        // The game asks right after the login and takes the list as it comes.
        table.Add("getCurrentOffers", call => call.Data["offers"] = Amf.NewArray());

        // The new season has begun by itself; here the reply's own data are the snapshot.
        table.Add("battlePassCheckSeason", call => call.Answer(SeasonRules.Parts));
    }
}
