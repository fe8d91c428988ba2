/*
 * Collects parts of the running game's state as text and prints them with ConsoleCommands.Tell.
 * Facts are turned into JSON trees, which pass through HideKeys before they are printed. Sounds
 * are gathered by an event whose listeners call back, and symbols come from the content's
 * dictionaries. A few commands only send a test event to an outside service or clear a cache.
 */
using System.Collections;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;
using Kesh.Client.Platform;
using Kesh.Client.Platform.Facebook;
using Kesh.Client.Platform.Tolv;
using Kesh.Client.User;
using Kesh.Client.User.Snapshot;
using Kesh.Content;
using Kesh.Content.App;
using Kesh.Content.Battle;
using Kesh.Content.Facts;
using Kesh.Content.Records;
using Kesh.Core.Events;
using Kesh.Engine.Tree;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Commands that write the state of the game to the log, and some that report test events.</summary>
internal static class DumpCommands
{
    /// <summary>
    /// The converter writes enum values as names, which can be read in a log without looking up
    /// numbers.
    /// </summary>
    private static readonly JsonSerializerOptions Indented = new() { WriteIndented = true, Converters = { new JsonStringEnumConverter() } };

    public static void Register()
    {
        ConsoleCommands.Add("user", "dump user info", static () => ConsoleCommands.Tell(PlayerLog.Describe(ConsoleCommands.Get<UserInfo>())));
        ConsoleCommands.Add("db", "dump database", DumpFacts);
        ConsoleCommands.Add("sound_status", "Print what plays now", TellSounds);
        ConsoleCommands.Add(
            "safe_area", "Print safe area size", TellSafeArea, ConsoleCategory.Screens, ConsoleSection.Screen);
        ConsoleCommands.Add(
            "firebase", "send test firebase event",
            static () => TOLVFirebase.trackEvent("test_event_name", new Dictionary<string, object?> { ["testKey"] = "testValue" }),
            ConsoleCategory.Common, ConsoleSection.Tools);
        ConsoleCommands.Add("dump_symbols", "Dump all symbols for current lang", DumpSymbols);
        ConsoleCommands.Add(
            "facebook_event", "send test facebook event", static () => FacebookUtils.LogEvent("test_fb_event"),
            ConsoleCategory.Common, ConsoleSection.Tools);
        ConsoleCommands.Add(
            "clear_showcase_cache", "Clear TOLV Showcase cahe", static () => TOLVShowcase.getInstance().clearShowcaseCache());
        ConsoleCommands.Add("test", "test without arguments", static () => ConsoleCommands.Tell("test without arguments"));
    }

    private static void DumpFacts()
    {
        foreach (var fact in ConsoleCommands.Get<DB>().Facts)
        {
            // The runtime type is passed so that the fields of the concrete fact are written, not
            // just those of the type that Facts declares.
            var fields = JsonSerializer.SerializeToNode(fact, fact.GetType(), Indented)!;
            // Works on the JSON tree and not on the fact, so the game keeps its real values. It
            // must run before the text is made.
            HideKeys(fields);
            ConsoleCommands.Tell($"[{fact.Id}] {fact.GetType().Name} \n{fields.ToJsonString(Indented)}");
        }
    }

    /// <summary>
    /// Lists the characters in the content's titles and tips, to check the fonts of the current language. They are also
    /// copied to the clipboard.
    /// </summary>
    private static void DumpSymbols()
    {
        var storage = ConsoleCommands.Get<Storage>();
        // Goes through the content's dictionaries by their templates, so a new dictionary is
        // included without a change here. Its values must be ContentEntity records, or the cast
        // throws. Tips and CardStats come before the default case because their text is taken from
        // another property than Title.
        var texts = Storage.Templates.Where(static template => template.IsDictionary)
            .SelectMany(template => ((IDictionary)template.Accessor(storage)!).Values.Cast<ContentEntity>())
            .Select(static record => record switch
            {
                Tips tip => tip.Text,
                CardStats stat => stat.TitleValue,
                _ => record.Title,
            });
        // Splits the texts into characters, drops repeats and sorts by character code: "Abba" and
        // "Cab" give "ACab". A missing text counts as empty.
        var symbols = string.Concat(texts.SelectMany(static text => text ?? "").Distinct().Order());
        ConsoleCommands.Get<Stage>().Clipboard.Text = symbols;
        ConsoleCommands.Tell($"data = {symbols}");
    }

    /// <summary>Hides the keys for outside services, because other people may get to read the log.</summary>
    private static void HideKeys(JsonNode? node)
    {
        if (node is JsonArray list)
        {
            foreach (var item in list)
            {
                HideKeys(item);
            }
        }
        else if (node is JsonObject fields)
        {
            // Loops over a copy, because the body replaces values in the same object.
            foreach (var (name, value) in fields.ToList())
            {
                // Only strings are replaced, and only if the name ends with one of the words in
                // any case: "apiKey" is hidden, "keyCount" is not. A number or a nested object
                // under such a name stays.
                if (value is JsonValue text && text.GetValueKind() == JsonValueKind.String &&
                    (name.EndsWith("Secret", StringComparison.OrdinalIgnoreCase) || name.EndsWith("Key", StringComparison.OrdinalIgnoreCase)))
                {
                    fields[name] = "…";
                }

                // Goes down into nested objects and lists. For plain values, including a string
                // just hidden, and for null the call does nothing.
                HideKeys(value);
            }
        }
    }

    private static void TellSounds()
    {
        var text = new StringBuilder($"Sound status on user: {ConsoleCommands.Get<UserInfo>().IsMusicOn.Value}.");
        // Listeners are given a function to call with the name of their clip. They must call it
        // before Raise returns, since the text is printed right after; an empty name adds nothing.
        Streams.Raise<Action<string>>(UiEvent.PrintSoundStatuses, clip =>
        {
            if (clip.Length > 0)
            {
                text.Append(" Playing sound clip: ").Append(clip);
            }
        });
        ConsoleCommands.Tell(text.ToString());
    }

    private static void TellSafeArea()
    {
        var size = ConsoleCommands.Get<Stage>().Size;
        ConsoleCommands.Tell($"Safe area: {ConsoleCommands.Get<SafeAreaEnhanced>().GetSafeArea()}. Whole screen: {size.X}x{size.Y}");
    }
}
