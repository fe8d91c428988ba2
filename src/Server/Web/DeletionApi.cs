using System.Collections.Specialized;
using Kesh.Server.Accounts;
using Kesh.Server.Game;

namespace Kesh.Server.Web;

/// <summary>Players ask here to be deleted, and change their mind. Only for whoever knows the key of the player's login.</summary>
internal sealed class DeletionApi(GameServer game, TimeProvider clock)
{
    /// <summary>None for actions of others.</summary>
    public WebAnswer? Answer(string action, NameValueCollection query) => action switch
    {
        "User:gdprDeleteRequest" => query.ChangePlayer(game, account => Deletion.Ask(account, clock.GetUtcNow())),
        "User:gdprDeleteRequestCancel" => query.ChangePlayer(game, Deletion.Cancel),
        _ => null,
    };
}
