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

    public static void Ask(Account account, DateTimeOffset now)
    {
        var second = now.ToUnixTimeSeconds();
        account.Hidden[Mark] = (double)second;
        account.State["values"][Note] = second.ToString(CultureInfo.InvariantCulture);
    }

    public static void Cancel(Account account)
    {
        account.Hidden.Unset(Mark);
        account.State["values"][Note] = "";
    }

    /// <param name="hidden">What only the server knows of the player.</param>
    /// <param name="time">Whoever asked until then has had his time.</param>
    public static bool IsAskedUntil(Amf hidden, DateTimeOffset time) =>
        hidden.ContainsKey(Mark) && hidden.GetDouble(Mark) <= time.ToUnixTimeSeconds();
}
