using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>
/// Sends a letter to players whose damaged data were replaced from a copy. The letter names the copy's date.
/// </summary>
internal static class Restoration
{
    private const string Day = "restoredFrom";

    /// <param name="state">The state from the copy.</param>
    /// <param name="time">
    /// When the copy was made. If the copy itself had to take the state from an earlier one, the earlier date stays.
    /// </param>
    public static void Note(Amf state, DateTimeOffset time)
    {
        if (!state.ContainsKey(Day))
        {
            state[Day] = (double)time.ToUnixTimeSeconds();
        }
    }

    public static void Tell(Player player, Storage storage, DateTimeOffset now)
    {
        if (player.State.ContainsKey(Day))
        {
            new Mailbox(player, storage).Send(Letters.Restored, now, day: player.State.GetDouble(Day));
            player.State.Unset(Day);
        }
    }
}
