using System.Globalization;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>
/// Keeps players' requests to be deleted, and decides when they can be carried out. The time of a request is saved
/// twice: in the hidden part of the account, which the server relies on, and in the state, so that the game can show
/// the remaining time.
/// </summary>
internal static class Deletion
{
    /// <summary>
    /// Key for the time at which the player asked to be deleted, in Unix seconds. The value is empty if they have
    /// changed their mind.
    /// </summary>
    public const string Note = "AccountDeleteStart";

    private const string Mark = "deletionAsked";

    /// <summary>
    /// Key for the time at which the server first noticed that the player's time to change their mind was over.
    /// </summary>
    private const string SeenOver = "deletionSeenOver";

    public static void Ask(Account account, DateTimeOffset now)
    {
        var second = now.ToUnixTimeSeconds();
        account.Hidden[Mark] = (double)second;
        account.State["values"][Note] = second.ToString(CultureInfo.InvariantCulture);
    }

    public static void Cancel(Account account)
    {
        account.Hidden.Unset(Mark);
        account.Hidden.Unset(SeenOver);
        account.State["values"][Note] = "";
    }

    /// <param name="hidden">The part of the account that only the server knows.</param>
    public static bool IsAsked(Amf hidden) => hidden.ContainsKey(Mark);

    /// <summary>
    /// Whether the player can be deleted. After the time to change their mind, the server waits another day, because
    /// its clock may be ahead by mistake and be corrected later. If the time of the request is in the future, the
    /// request counts as made now.
    /// </summary>
    /// <param name="time">How long the player can change their mind.</param>
    public static bool IsOver(Account account, TimeSpan time, DateTimeOffset now)
    {
        var (hidden, second) = (account.Hidden, (double)now.ToUnixTimeSeconds());
        if (hidden.GetDouble(Mark) > second)
        {
            Ask(account, now);
        }

        if (hidden.GetDouble(Mark) + time.TotalSeconds > second)
        {
            hidden.Unset(SeenOver);
            return false;
        }

        return FutureMoments.IsOverForADay(hidden, SeenOver, now);
    }
}
