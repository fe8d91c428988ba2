/*
 * Parses the duel arguments, then plays the duels in one process against an embedded server and
 * prints each report to standard output. Run checks the arguments before it creates anything, and
 * gives Play a temporary folder that holds the server's database and the game's data. Play starts
 * the server first, because the game asks it for its address, and both share one simulated clock.
 * The result is 0 after the last duel, or 2 if an argument or a bot name is refused.
 */
using System.Globalization;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Serialization;
using Kesh.Client.App.Unwatched;
using Kesh.Client.Foundation;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Runtime;
using Kesh.Server;

namespace Kesh.Desktop;

/// <summary>Plays duels of the real game without a window, and writes the result of each as a line of JSON.</summary>
internal static class Duels
{
    public const string Usage = """
        duel [BOT [BOT]]    plays a duel against the first bot without a window and prints the result as JSON. The
                            second bot lends the player its cards and castle. A bot can be given by name or id
        --count N           plays N duels, 1 unless given
        """;

    /// <summary>
    /// Without indentation, and with line breaks in strings still escaped, each report stays on one
    /// line. Properties that are null are left out, so readers must expect missing ones.
    /// </summary>
    private static readonly JsonSerializerOptions Json = new(JsonSerializerDefaults.Web)
    {
        Converters = { new JsonStringEnumConverter() }, Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        DefaultIgnoreCondition = JsonIgnoreCondition.WhenWritingNull,
    };

    public static int Run(string[] arguments)
    {
        var (names, count) = (new List<string>(), 1);
        for (var i = 0; i < arguments.Length; i++)
        {
            if (arguments[i] == "--count")
            {
                // Moves on to the value, so that it isn't taken for a bot's name. If --count comes
                // last, the value is null and parsing fails, which refuses it like "0" or "x".
                if (!int.TryParse(arguments.ElementAtOrDefault(++i), CultureInfo.InvariantCulture, out count) || count < 1)
                {
                    return Refuse("--count needs a whole number above 0");
                }
            }
            else if (arguments[i].StartsWith('-'))
            {
                return Refuse($"Can't understand {arguments[i]}");
            }
            else
            {
                names.Add(arguments[i]);
            }
        }

        if (names.Count > 2)
        {
            return Refuse($"A duel has two bots, not {names.Count}: names with blanks stand between quotes");
        }

        // Errors go to standard error, which keeps them apart from the JSON.
        using var errors = Log.AddSink(static (level, line) =>
        {
            if (level == LogLevel.Error)
            {
                Console.Error.WriteLine(line);
            }
        });
        var folder = Directory.CreateTempSubdirectory("kesh-");
        try
        {
            return Play([.. names], count, folder.FullName);
        }
        finally
        {
            // Play has disposed the game and then the server by now, even after an exception, so
            // neither is still running on this folder.
            PatientFile.DeleteFolder(folder.FullName);
        }
    }

    private static int Refuse(string problem)
    {
        Console.Error.WriteLine($"{problem}{Environment.NewLine}{Usage}");
        return 2;
    }

    private static int Play(string[] names, int count, string folder)
    {
        var clock = new SimulatedClock();
        using var server = new EmbeddedServer(new ServerOptions
        {
            ContentFolder = RealGame.ContentFolder, DataFile = Path.Combine(folder, "server.db"), Clock = clock, LoneSearchTime = TimeSpan.Zero,
        });
        using var game = new UnwatchedGame(
            new GameOptions
            {
                ContentFolder = RealGame.ContentFolder, DataFolder = folder, FindAuthUrl = () => Task.FromResult(server.AuthUrl),
            },
            clock);
        var bots = Array.ConvertAll(names, name => Find(game.Storage, name));
        // Both arrays have the same order, so the index of the first null also finds the name to
        // report. With two names of which only the second is unknown, it is 1; if all are found,
        // it is -1 and the pattern fails.
        if (Array.IndexOf(bots, null) is >= 0 and var unknown)
        {
            Console.Error.WriteLine(
                $"There is no bot \"{names[unknown]}\", only {string.Join(", ", game.Storage.Bots.Values.Select(static bot => $"{bot.Id} {bot.Title}"))}");
            return 2;
        }

        for (; count > 0; count--)
        {
            // Without names, the default bot plays; with fewer than two, the second argument is
            // null.
            var report = game.PlayDuel(bots.ElementAtOrDefault(0) ?? game.Storage.GameSettings.DefaultBot!, bots.ElementAtOrDefault(1));
            Console.WriteLine(JsonSerializer.Serialize(report, Json));
        }

        return 0;
    }

    private static Bot? Find(Storage storage, string name) => storage.Bots.Values.FirstOrDefault(
        bot => bot.Title.Equals(name, StringComparison.OrdinalIgnoreCase) || $"{bot.Id}" == name);
}
