using System.Drawing;
using System.Globalization;
using System.Net;
using System.Net.Sockets;
using Kesh.Client.Battle.View;
using Kesh.Client.DevTools;
using Kesh.Desktop.Ui;
using Kesh.Engine.Demos;

namespace Kesh.Desktop;

/// <summary>The options of the command line.</summary>
internal sealed record Options
{
    public const string Usage = """
        scene NAME          shows a scene that tests the engine, and uses it, instead of the game;
                            or a file of assets/screens to try by hand, such as examples/kit
        fight CARD,CARD     a fight in which the nearer side has only these cards, such as pan,goose
        --seed N            the fight that this number always gives, so that pictures can be compared
        serve               runs the server alone, for several players: they join with --server
        --profile NAME      plays as another player, who has files of his own
        --fresh             begins as somebody new and leaves nothing behind
        --server ADDRESS    plays at another server, such as http://127.0.0.1:7070
        --port N            the port of "serve" (7070 unless given); it uses the next one too
        --address IP        this machine's address, such as 192.168.1.5, at which "serve" lets other machines in
        --maintenance A,B   with "serve": in A minutes nobody is let in any more, for B minutes, and players are told before
        --min-build N       with "serve": games of an older build must be renewed first
        --screenshot FILE   saves what the window shows as a PNG and quits
        --seconds N         quits after N seconds; with --screenshot the moment of the picture (2 unless given)
        --size W×H          opens the window at another size, such as 1000x562
        --strict            ends with 1 if anything was logged as an error
        --dev               with the tools and commands of developers, and all that is logged here
        --tutorial          with --dev: begins with the tutorial, as new players do without --dev
        --record FILE       with --dev: writes all that is heard into a WAV file, and a list of the sounds beside it
        --command "A; B"    with --dev: runs these commands one after the other once the home screen stands
        """;

    private const int UsualPort = 7070;

    public Demo? Scene { get; private init; }

    /// <summary>Names of the cards that the nearer side has in a fight; empty for all.</summary>
    public string[] Cards { get; private init; } = [];

    /// <summary>Seed of a fight; null for a random one.</summary>
    public int? Seed { get; private init; }

    /// <summary>Path of the screen's file to show instead of the game.</summary>
    public string? Screen { get; private init; }

    public bool IsServer { get; private init; }

    public string? Profile { get; private init; }

    public bool IsFresh { get; private init; }

    /// <summary>Address of another server, without a slash at the end; null for the game's own.</summary>
    public string? Server { get; private init; }

    /// <summary>TCP port for the login and UDP port of the rooms' server; 0 for any free ones.</summary>
    public int Port { get; private init; }

    /// <summary>TCP port for game commands; 0 for any free one.</summary>
    public int SocketPort => Port == 0 ? 0 : Port + 1;

    /// <summary>Address at which the server listens.</summary>
    public IPAddress Address { get; private init; } = IPAddress.Loopback;

    /// <summary>
    /// Time until the server closes for maintenance, and how long that lasts; null for no maintenance.
    /// </summary>
    public (TimeSpan Until, TimeSpan Length)? Maintenance { get; private init; }

    /// <summary>Oldest build of the game that the server accepts.</summary>
    public int MinBuild { get; private init; }

    public string? Screenshot { get; private init; }

    public double? Seconds { get; private init; }

    public bool IsStrict { get; private init; }

    public bool IsDev { get; private init; }

    /// <summary>Whether new players also start with the tutorial if the developers' tools are on.</summary>
    public bool HasTutorial { get; private init; }

    public string[] Commands { get; private init; } = [];

    /// <summary>Path of the WAV file into which the game's sound is written, or null.</summary>
    public string? Record { get; private init; }

    /// <summary>Size of the window; null for the usual one.</summary>
    public Size? Size { get; private init; }

    /// <summary>Reads the command line. Returns null and a message if it contains a mistake.</summary>
    public static Options? Read(string[] arguments, out string problem)
    {
        var options = new Options();
        problem = "";
        for (var i = 0; i < arguments.Length; i++)
        {
            if (ReadSwitch(options, arguments[i]) is { } switched)
            {
                options = switched;
                continue;
            }

            var (name, value) = (arguments[i], i + 1 < arguments.Length ? arguments[++i] : "");
            switch (name)
            {
                case "scene" when Demo.Find(value) is { } scene:
                    options = options with { Scene = scene };
                    break;
                case "scene" when UiTool.Find(value) is [var screen, ..]:
                    options = options with { Screen = screen };
                    break;
                case "scene":
                    problem = $"There is no screen \"{value}\", and of scenes only {string.Join(", ", Demo.All.Select(d => d.Name))}";
                    return null;
                case "fight" when value.Length > 0:
                    options = options with { Cards = value.Split(',') };
                    if (FightShow.FindProblem(options.Cards) is { } wrongCard)
                    {
                        problem = wrongCard;
                        return null;
                    }

                    break;
                case "--seed" when int.TryParse(value, CultureInfo.InvariantCulture, out var seed):
                    options = options with { Seed = seed };
                    break;
                case "--profile" when DataFolders.IsProfile(value):
                    options = options with { Profile = value };
                    break;
                case "--server" when Uri.TryCreate(value, UriKind.Absolute, out var server) && server.Scheme is "http" or "https":
                    options = options with { Server = value.TrimEnd('/') };
                    break;
                case "--port" when int.TryParse(value, CultureInfo.InvariantCulture, out var port) && port is > 0 and < ushort.MaxValue:
                    options = options with { Port = port };
                    break;
                case "--address" when IPAddress.TryParse(value, out var address) && address.AddressFamily == AddressFamily.InterNetwork
                        && !address.Equals(IPAddress.Any):
                    options = options with { Address = address };
                    break;
                case "--maintenance" when value.Split(',') is [var begin, var length] && TryReadMinutes(begin, out var until)
                        && TryReadMinutes(length, out var duration) && duration > TimeSpan.Zero:
                    options = options with { Maintenance = (until, duration) };
                    break;
                case "--min-build" when int.TryParse(value, NumberStyles.None, CultureInfo.InvariantCulture, out var build):
                    options = options with { MinBuild = build };
                    break;
                case "--screenshot" when value.Length > 0:
                    options = options with { Screenshot = Path.GetFullPath(value), Seconds = options.Seconds ?? 2 };
                    break;
                case "--record" when value.EndsWith(".wav", StringComparison.OrdinalIgnoreCase) &&
                        Directory.Exists(Path.GetDirectoryName(Path.GetFullPath(value))):
                    options = options with { Record = Path.GetFullPath(value) };
                    break;
                case "--command" when value.Length > 0:
                    options = options with { Commands = DebugLogConsole.SplitCommands(value) };
                    break;
                case "--seconds" when double.TryParse(value, CultureInfo.InvariantCulture, out var seconds) && seconds >= 0:
                    options = options with { Seconds = seconds };
                    break;
                case "--size" when value.Split('x', '×') is [var w, var h] &&
                        int.TryParse(w, out var width) && int.TryParse(h, out var height) && width > 0 && height > 0:
                    options = options with { Size = new Size(width, height) };
                    break;
                default:
                    problem = $"Can't understand {name} {value}";
                    return null;
            }
        }

        if ((options.Commands.Length > 0 || options.Record != null) && !options.IsDev)
        {
            problem = "--command and --record need --dev";
            return null;
        }

        if (!options.IsServer && (options.Maintenance != null || options.MinBuild > 0))
        {
            problem = "--maintenance and --min-build need \"serve\"";
            return null;
        }

        return options;
    }

    /// <summary>Reads a number of minutes, up to one year.</summary>
    private static bool TryReadMinutes(string text, out TimeSpan time)
    {
        var isNumber = int.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out var minutes);
        time = TimeSpan.FromMinutes(minutes);
        return isNumber && time <= TimeSpan.FromDays(365);
    }

    /// <summary>Applies an option without a value. Returns null if the word isn't one.</summary>
    private static Options? ReadSwitch(Options options, string word) => word switch
    {
        "serve" => options with { IsServer = true, Port = options.Port == 0 ? UsualPort : options.Port },
        "--strict" => options with { IsStrict = true },
        "--fresh" => options with { IsFresh = true },
        "--tutorial" => options with { HasTutorial = true },
        "--dev" => options with { IsDev = true },
        _ => null,
    };
}
