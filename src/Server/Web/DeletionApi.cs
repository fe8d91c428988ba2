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
        "User:gdprDeleteRequest" => Change(query, account => Deletion.Ask(account, clock.GetUtcNow())),
        "User:gdprDeleteRequestCancel" => Change(query, Deletion.Cancel),
        _ => null,
    };

    /// <summary>The answer may be lost on its way. The player must see what holds all the same.</summary>
    private WebAnswer Change(NameValueCollection query, Action<Account> change) => query.ChangePlayer(game, account =>
    {
        change(account);
        game.TellPart(account, "values");
    });
}
