using System.Collections.Specialized;
using Kesh.Server.Accounts;
using Kesh.Server.Game;

namespace Kesh.Server.Web;

/// <summary>
/// Lets players request the deletion of their account, or cancel that request. Both need the key of the player's last
/// login.
/// </summary>
internal sealed class DeletionApi(GameServer game, TimeProvider clock)
{
    /// <summary>Answers a request. Returns null if this class doesn't handle the action.</summary>
    public WebAnswer? Answer(string action, NameValueCollection query) => action switch
    {
        "User:gdprDeleteRequest" => Change(query, account => Deletion.Ask(account, clock.GetUtcNow())),
        "User:gdprDeleteRequestCancel" => Change(query, Deletion.Cancel),
        _ => null,
    };

    /// <summary>
    /// Changes the player's account. Also sends the change over the connection to their game, because the answer to
    /// this request may be lost.
    /// </summary>
    private WebAnswer Change(NameValueCollection query, Action<Account> change) => query.ChangePlayer(game, account =>
    {
        change(account);
        game.TellPart(account, "values");
    });
}
