using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>A player whose data were damaged goes on from the last copy of them, and reads from which day that is.</summary>
internal static class Restoration
{
    private const string Day = "restoredFrom";

    /// <param name="state">As the copy has it.</param>
    /// <param name="time">When the copy was made.</param>
    public static void Note(Amf state, DateTimeOffset time) => state[Day] = (double)time.ToUnixTimeSeconds();

    public static void Tell(Player player, Storage storage, DateTimeOffset now)
    {
        if (player.State.ContainsKey(Day))
        {
            new Mailbox(player, storage).Send(Letters.Restored, now, day: player.State.GetDouble(Day));
            player.State.Unset(Day);
        }
    }
}
