using System.Globalization;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>
/// A player who wants to be gone has time to think it over. His game shows how much by a note among the player's values; that one is
/// only a copy, which deletes nobody.
/// </summary>
internal static class Deletion
{
    /// <summary>When the player asked for it, in Unix seconds; empty after a change of mind.</summary>
    public const string Note = "AccountDeleteStart";

    private const string Mark = "deletionAsked";

    /// <summary>When his time was seen to be over for the first time.</summary>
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

    /// <param name="hidden">What only the server knows of the player.</param>
    public static bool IsAsked(Amf hidden) => hidden.ContainsKey(Mark);

    /// <summary>
    /// A look at somebody who has asked: whether he has had his time. If the clock was ahead when he asked, he asks now.
    /// </summary>
    /// <param name="time">How long he has to think it over.</param>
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
