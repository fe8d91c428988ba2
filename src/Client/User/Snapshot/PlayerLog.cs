/*
 * Builds an indented JSON text from the player's current values, which EsrvUserInfoController logs
 * after it has applied a snapshot. Describe writes single values directly and passes collections
 * to two local functions that share its writer: WriteMap makes an object, WriteLine a single
 * string.
 */
using System.Buffers;
using System.Globalization;
using System.Text;
using System.Text.Json;

namespace Kesh.Client.User.Snapshot;

/// <summary>Describes the player for the log, with amounts and ids but without records of the content.</summary>
internal static class PlayerLog
{
    private static readonly JsonWriterOptions Indented = new() { Indented = true };

    public static string Describe(UserInfo user)
    {
        var text = new ArrayBufferWriter<byte>(4096);
        // The writer must be disposed before the text is read, because disposal flushes its last
        // bytes into the buffer.
        using (var json = new Utf8JsonWriter(text, Indented))
        {
            json.WriteStartObject();
            json.WriteNumber("Id", user.Id.Value);
            json.WriteString("Nick", user.Nick.Value);
            json.WriteNumber("TutorialPhaseIndex", user.TutorialPhaseIndex.Value);
            json.WriteNumber("FightsCount", user.FightsCount.Value);
            json.WriteNumber("WinCount", user.WinCount.Value);
            json.WriteNumber("CastleLevel", user.CastleLevel.Value);
            json.WriteNumber("DeckIndex", user.DeckIndex.Value);
            WriteMap("Money", user.Money, static amount => amount.Value);
            WriteMap("Skills", user.Skills, static skill => skill.Value);
            WriteMap("Quests", user.Quests, static quest => quest.Value);
            // Each card is id:level:count, so card 12 at level index 3 with 40 copies gives
            // 12:3:40.
            WriteLine("Cards", user.AvailCards.Select(static card => $"{card.CardId}:{card.LevelIndex}:{card.Count}"));
            WriteLine("Items", user.Items.Select(static item => $"{item.ItemId}:{item.Count}"));
            WriteLine("Offers", user.Offers.Keys.Select(static id => $"{id}"));
            json.WriteStartArray("Decks");
            foreach (var deck in user.Decks)
            {
                // Joined into one string per deck, because indented output would put each id of a
                // nested array on its own line.
                json.WriteStringValue(string.Join(' ', deck.Cards.Select(static card => card.CardId)));
            }

            json.WriteEndArray();
            json.WriteEndObject();

            void WriteMap<TKey, TValue>(string name, Dictionary<TKey, TValue> map, Func<TValue, int> read)
                where TKey : notnull
            {
                json.WriteStartObject(name);
                foreach (var (key, value) in map)
                {
                    // Property names must be strings, and the invariant culture keeps numeric keys
                    // the same on every device.
                    json.WriteNumber(Convert.ToString(key, CultureInfo.InvariantCulture)!, read(value));
                }

                json.WriteEndObject();
            }

            void WriteLine(string name, IEnumerable<string> values) => json.WriteString(name, string.Join(' ', values));
        }

        return Encoding.UTF8.GetString(text.WrittenSpan);
    }
}
