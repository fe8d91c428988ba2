using System.Drawing;
using System.Globalization;
using Kesh.Benchmarks.Balance;
using Kesh.Benchmarks.Content;
using Kesh.Benchmarks.Engine;
using Kesh.Benchmarks.Fight;
using Kesh.Benchmarks.Foundation;
using Kesh.Benchmarks.Motion;
using Kesh.Benchmarks.Net;
using Kesh.Benchmarks.Screens;
using Kesh.Benchmarks.Simulation;
using Kesh.Benchmarks.Sound;
using Kesh.Benchmarks.Ui;

namespace Kesh.Benchmarks;

internal static class Program
{
    // dotnet run -c Release --project tests/Benchmarks -- NAME [WIDTH HEIGHT]
    // dotnet run -c Release --project tests/Benchmarks -- month DAYS [PLAYER …]
    // dotnet run -c Release --project tests/Benchmarks -- newcomers PLAYERS
    // dotnet run -c Release --project tests/Benchmarks -- year
    private static readonly Dictionary<string, Action> Measures = new()
    {
        ["balance"] = BalanceMeasures.Run,
        ["bots"] = BotMeasures.Run,
        ["adventure"] = AdventureMeasures.Run,
        ["income"] = IncomeMeasures.Run,
        ["decks"] = DeckMeasures.Run,
        ["newcomers"] = static () => NewcomerMeasures.Run(players: 200),
        ["month"] = MonthMeasures.Run,
        ["shop"] = ShopMeasures.Run,
        ["lessons"] = LessonMeasures.Run,
        ["content"] = ContentMeasures.Run,
        ["simulation"] = SimulationMeasures.Run,
        ["fight"] = FightMeasures.Run,
        ["crowds"] = CrowdMeasures.Run,
        ["battle"] = BattleMeasures.Run,
        ["sprites"] = SpriteMeasures.Run,
        ["art"] = ArtMeasures.Run,
        ["ui"] = UiMeasures.Run,
        ["skeletons"] = SkeletonMeasures.Run,
        ["foundation"] = FoundationMeasures.Run,
        ["net"] = NetMeasures.Run,
        ["rooms"] = RoomMeasures.Run,
        ["host"] = HostMeasures.Run,
        ["screens"] = ScreenMeasures.Run,
        ["windows"] = WindowMeasures.Run,
        ["memory"] = MemoryMeasures.Run,
        ["tools"] = ToolMeasures.Run,
        ["sound"] = SoundMeasures.Run,
    };

    /// <summary>
    /// Size of the window in which <c>battle</c> and <c>windows</c> run the real game, in pixels. <c>memory</c> uses it
    /// only if it is wide, and otherwise a window of 1600 × 900.
    /// </summary>
    public static Size Window { get; private set; } = new(562, 1000);

    private static int Main(string[] args)
    {
        if (args is [RoomMeasures.ServerName, var duels])
        {
            RoomMeasures.Serve(int.Parse(duels, CultureInfo.InvariantCulture));
            return 0;
        }

        if (args is ["month", var days, .. var players])
        {
            PaceMeasures.Run(int.Parse(days, CultureInfo.InvariantCulture), players);
            return 0;
        }

        if (args is ["newcomers", var newcomers])
        {
            NewcomerMeasures.Run(int.Parse(newcomers, CultureInfo.InvariantCulture));
            return 0;
        }

        if (args is ["year"])
        {
            return YearMeasures.Run() ? 0 : 1;
        }

        if (args is [_, var width, var height])
        {
            Window = new Size(int.Parse(width, CultureInfo.InvariantCulture), int.Parse(height, CultureInfo.InvariantCulture));
        }

        if (args.Length is not (1 or 3) || !Measures.TryGetValue(args[0], out var run))
        {
            Console.Error.WriteLine($"Name one of: {string.Join(", ", Measures.Keys.Append("year"))}");
            return 2;
        }

        run();
        return 0;
    }
}
