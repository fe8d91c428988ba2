using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.User.Snapshot;

/// <summary>
/// Applies the emoji of a snapshot, and the times at which the player's avatars and avatar frames expire.
/// </summary>
internal static class AppearanceParts
{
    public static void ApplyEmoji(SnapshotTarget to, Amf owned)
    {
        var user = to.User;
        user.AvailableEmoji.Clear();
        user.UnavailableEmoji.Clear();
        foreach (var (key, _) in owned.Content)
        {
            if (to.Storage.Emojis.TryGetValue(key.ToInt(), out var emoji))
            {
                user.AvailableEmoji.Add(emoji);
            }
            else
            {
                Log.Warning($"Emoji not found! ID: {key}");
            }
        }

        user.UnavailableEmoji.AddRange(to.Storage.Emojis.Values.Where(emoji => !user.AvailableEmoji.Contains(emoji)));
        if (!to.Snapshot.ContainsKey("emojiDeck"))
        {
            Streams.Raise(SyncEvent.EmojiUpdated);
        }
    }

    public static void ApplyEmojiDeck(SnapshotTarget to, Amf deck)
    {
        to.User.EmojiDeck.Clear();
        foreach (Amf id in deck)
        {
            if (to.Storage.Emojis.TryGetValue(id, out var emoji))
            {
                to.User.EmojiDeck.Add(emoji);
            }
            else
            {
                Log.Warning($"Deck emoji not found! ID: {id.StringValue()}");
            }
        }

        Streams.Raise(SyncEvent.EmojiUpdated);
    }

    /// <summary>
    /// Reads the time until which the player has each avatar or frame. If the server sends no end for one, it never
    /// expires.
    /// </summary>
    public static void TakeExpiries(Dictionary<int, DateTime> expiries, IEnumerable<IAvatarPart> parts, Amf owned)
    {
        expiries.Clear();
        foreach (var part in parts)
        {
            if (part.IsBase)
            {
                expiries[part.Id] = DateTime.MaxValue;
            }
        }

        foreach (var (key, data) in owned.Content)
        {
            var end = data.GetDouble("expireAt");
            expiries[key.ToInt()] = end >= 1 ? DateTimeUtils.CreateFromUnixTime(end) : DateTime.MaxValue;
        }
    }
}
