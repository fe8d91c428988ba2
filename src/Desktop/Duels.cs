using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Serialization;
using Kesh.Client.App.Startup;
using Kesh.Client.DevTools;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Runtime;
using Kesh.Server;

namespace Kesh.Desktop;

/// <summary>Plays duels of the real game without a window and writes each as a line of JSON.</summary>
internal static class Duels
{
    public const string Usage = """
        duel BOT [BOT]      plays a duel against a bot without a window and writes its result as JSON; the second bot
                            lends the player cards and castle. Bots go by name or id
        --count N           plays so many of them (1 unless given)
        """;

    private static readonly JsonSerializerOptions Json = new(JsonSerializerDefaults.Web)
    {
        Converters = { new JsonStringEnumConverter() }, Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        DefaultIgnoreCondition = JsonIgnoreCondition.WhenWritingNull,
    };

    public static int Run(string[] arguments)
    {
        var count = 1;
        if (arguments is [.. var rest, "--count", var number] && int.TryParse(number, out count) && count > 0)
        {
            arguments = rest;
        }

        if (arguments.Length > 2 || Array.Exists(arguments, static argument => argument.StartsWith('-')))
        {
            Console.Error.WriteLine(Usage);
            return 2;
        }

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
            return Play(arguments, count, folder.FullName);
        }
        finally
        {
            folder.Delete(recursive: true);
        }
    }

    private static int Play(string[] names, int count, string folder)
    {
        var clock = new SimulatedClock();
        using var server = new EmbeddedServer(new ServerOptions
        {
            ContentFolder = RealGame.ContentFolder, DataFile = Path.Combine(folder, "server.db"), Clock = clock,
        });
        using var game = new UnwatchedGame(
            new GameOptions
            {
                ContentFolder = RealGame.ContentFolder, DataFolder = folder, FindAuthUrl = () => Task.FromResult(server.AuthUrl),

                // A busy machine is no lost server.
                LoginTimeout = TimeSpan.FromMinutes(1),
            },
            clock);
        var bots = Array.ConvertAll(names, name => Find(game.Storage, name));
        if (Array.IndexOf(bots, null) is >= 0 and var unknown)
        {
            Console.Error.WriteLine(
                $"There is no bot \"{names[unknown]}\", only {string.Join(", ", game.Storage.Bots.Values.Select(static bot => $"{bot.Id} {bot.Title}"))}");
            return 2;
        }

        for (; count > 0; count--)
        {
            var report = game.PlayDuel(bots.ElementAtOrDefault(0) ?? game.Storage.GameSettings.DefaultBot!, bots.ElementAtOrDefault(1));
            Console.WriteLine(JsonSerializer.Serialize(report, Json));
        }

        return 0;
    }

    private static Bot? Find(Storage storage, string name) => storage.Bots.Values.FirstOrDefault(
        bot => bot.Title.Equals(name, StringComparison.OrdinalIgnoreCase) || $"{bot.Id}" == name);
}
