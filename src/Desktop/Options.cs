/*
 * Turns the words of the command line into an immutable record. Read goes through them from left
 * to right: it first tries those that stand alone, then takes a name together with the word after
 * it, and replaces the record with a changed copy each time. Names or values that it doesn't
 * accept itself may still be known to the finder of developers' shows. Rules about combinations
 * are checked after the loop, so the order of the options doesn't matter for them. A mistake ends
 * the reading with null and a message for the player.
 */
using System.Drawing;
using System.Globalization;
using System.Net;
using System.Net.Sockets;
using Kesh.Client.Battle.View;
using Kesh.Client.DevTools;
using Kesh.Engine.Tree;

namespace Kesh.Desktop;

/// <summary>The options of the command line.</summary>
internal sealed record Options
{
    /// <summary>
    /// The defaults named here, 7070 for the port and 2 for the seconds, are set in the code below.
    /// Change both together.
    /// </summary>
    public const string Usage = """
        To start something other than the game:
        fight CARD,CARD     a fight in which the nearer side has only these cards, such as pan,goose
        serve               only the server, for several players. Games join it with --server

        Options:
        --seed N            shows a fight that is the same each time, so that you can compare pictures
        --profile NAME      plays as another player, with files of their own. NAME can have up to 40 letters from A to Z,
                            digits, hyphens and underscores
        --fresh             starts as a new player, whose files are deleted at the end
        --server ADDRESS    joins another server, such as http://127.0.0.1:7070
        --port N            with "serve": the port, 7070 unless given. The server also uses the next one
        --address IP        with "serve": this machine's address, such as 192.168.1.5, so that other machines can join
        --maintenance A,B   with "serve": announces maintenance that begins in A minutes and takes B minutes
        --min-build N       with "serve": refuses games with an older build number, but only when they start. Without
                            it, refuses those that are older than this one; 0 lets all in
        --screenshot FILE   saves a picture of the window as a PNG file and quits
        --seconds N         quits after N seconds. With --screenshot it is the time of the picture, 2 unless given
        --size W×H          opens the window in this size, such as 1000x562
        --strict            ends with the exit code 1 if an error was logged
        --dev               turns on developers' tools and commands, and prints the log here. New players skip the
                            tutorial. With --server, this depends on the options of that server instead
        --tutorial          with --dev: new players start with the tutorial, as they do without --dev
        --record FILE       with --dev: records all sound in a WAV file, and lists the sounds in a file beside it
        --command "A; B"    with --dev: runs these commands one after the other as soon as the home window is open
        """;

    /// <summary>
    /// Used by "serve" only if no port was given before it, so "--port 8000 serve" keeps 8000, as
    /// does "serve --port 8000". Without "serve", the port stays 0.
    /// </summary>
    private const int UsualPort = 7070;

    /// <summary>Fills the window with something other than the game; null for the game.</summary>
    public Action<Stage>? Show { get; private init; }

    public bool IsServer { get; private init; }

    /// <summary>
    /// Null if no profile was named. Read accepts only names that DataFolders.IsProfile allows.
    /// </summary>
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

    /// <summary>Time until the announced maintenance begins, and how long it lasts; null for no maintenance.</summary>
    public (TimeSpan Until, TimeSpan Length)? Maintenance { get; private init; }

    /// <summary>
    /// Oldest build of the game that may play. Older ones ask the player to update. Null if none was given.
    /// </summary>
    public int? MinBuild { get; private init; }

    /// <summary>
    /// Full path of the picture, or null. When Read has set it, Seconds is set too.
    /// </summary>
    public string? Screenshot { get; private init; }

    /// <summary>
    /// Null if the game has no time limit; otherwise at least 0.
    /// </summary>
    public double? Seconds { get; private init; }

    public bool IsStrict { get; private init; }

    /// <summary>
    /// Read refuses Commands and Record unless this is set.
    /// </summary>
    public bool IsDev { get; private init; }

    /// <summary>Whether new players start with the tutorial even if the developers' tools are on.</summary>
    public bool HasTutorial { get; private init; }

    /// <summary>
    /// Empty, never null, if no commands were given.
    /// </summary>
    public string[] Commands { get; private init; } = [];

    /// <summary>Path of the WAV file into which the game's sound is written, or null.</summary>
    public string? Record { get; private init; }

    /// <summary>Size in which the window opens; null if none was given.</summary>
    public Size? Size { get; private init; }

    /// <summary>Reads the command line. Returns null and a message if it contains a mistake.</summary>
    /// <param name="findShow">Finds what only developers can show; null if there is nothing of that kind.</param>
    public static Options? Read(string[] arguments, ShowFinder? findShow, out string problem)
    {
        // Cards and seed are kept aside because they make up one show together, and either may
        // come first.
        var (options, cards, seed) = (new Options(), Array.Empty<string>(), (int?)null);
        problem = "";
        for (var i = 0; i < arguments.Length; i++)
        {
            // Tried first, so that a word such as --dev doesn't swallow the next one as its value.
            // A word that was already taken as a value doesn't get here: in "--profile serve", the
            // profile is named "serve".
            if (ReadSwitch(options, arguments[i]) is { } switched)
            {
                options = switched;
                continue;
            }

            // Moves on past the value as well: for "--port 8000" at the start, the index goes from
            // 0 to 1, and the loop then continues at 2. If nothing follows the name, the value is
            // empty, and --port, for example, is refused because that is no number.
            var (name, value) = (arguments[i], i + 1 < arguments.Length ? arguments[++i] : "");
            // Where a name has two cases, the first takes good values and the second explains what
            // is wrong. A bad value for a name with one case, such as "--port 70000", falls
            // through to the default case.
            switch (name)
            {
                case "fight" when value.Length > 0:
                    cards = value.Split(',');
                    // Unknown cards are reported now rather than when the fight opens.
                    if (FightShow.FindProblem(cards) is { } wrongCard)
                    {
                        problem = wrongCard;
                        return null;
                    }

                    break;
                case "--seed" when int.TryParse(value, CultureInfo.InvariantCulture, out var number):
                    seed = number;
                    break;
                case "--profile" when DataFolders.IsProfile(value):
                    options = options with { Profile = value };
                    break;
                case "--profile":
                    problem = $"\"{value}\" can't be the name of a profile. Use up to 40 letters from A to Z, digits, hyphens and underscores, and "
                        + "begin with a letter or a digit. Names that Windows gives to devices, such as con, aren't possible either";
                    return null;
                case "--server" when Addresses.ReadServer(value, out problem) is { } server:
                    options = options with { Server = server };
                    break;
                // Reached only after the condition above has failed. ReadServer has then already
                // put the reason into the message.
                case "--server":
                    return null;
                // The highest port allowed is 65534, because SocketPort is the next one and must
                // not exceed 65535. Since 0 is refused, a port of 0 later means that none was
                // given.
                case "--port" when int.TryParse(value, CultureInfo.InvariantCulture, out var port) && port is > 0 and < ushort.MaxValue:
                    options = options with { Port = port };
                    break;
                case "--address" when IPAddress.TryParse(value, out var address) && address.AddressFamily == AddressFamily.InterNetwork
                        && !address.Equals(IPAddress.Any):
                    options = options with { Address = address };
                    break;
                case "--address":
                    problem = $"The server needs one particular IP address instead of \"{value}\". To let in other machines, {Addresses.Advice}";
                    return null;
                // Needs exactly two numbers. "5,30" means a start in 5 minutes and a length of 30.
                // The start may be 0, but the length may not.
                case "--maintenance" when value.Split(',') is [var begin, var length] && TryReadMinutes(begin, out var until)
                        && TryReadMinutes(length, out var duration) && duration > TimeSpan.Zero:
                    options = options with { Maintenance = (until, duration) };
                    break;
                // This number style allows digits only, so "-1" is refused while 0 is accepted.
                case "--min-build" when int.TryParse(value, NumberStyles.None, CultureInfo.InvariantCulture, out var build):
                    options = options with { MinBuild = build };
                    break;
                case "--screenshot" when value.Length > 0:
                    // Keeps a time that was given earlier. One that comes later replaces the 2, so
                    // both orders give the same result. The full path stays right even if the
                    // current folder changes.
                    options = options with { Screenshot = Path.GetFullPath(value), Seconds = options.Seconds ?? 2 };
                    break;
                // The folder must already exist, so a mistyped path is refused at the start.
                case "--record" when value.EndsWith(".wav", StringComparison.OrdinalIgnoreCase) &&
                        Directory.Exists(Path.GetDirectoryName(Path.GetFullPath(value))):
                    options = options with { Record = Path.GetFullPath(value) };
                    break;
                case "--command" when value.Length > 0:
                    options = options with { Commands = DebugLogConsole.SplitCommands(value) };
                    break;
                // The invariant culture makes "0.5" mean a half on every system, even where a
                // comma separates decimals.
                case "--seconds" when double.TryParse(value, CultureInfo.InvariantCulture, out var seconds) && seconds >= 0:
                    options = options with { Seconds = seconds };
                    break;
                // Accepts the letter x as well as the multiplication sign. "1000x562" gives a
                // width of 1000 and a height of 562; zero, negative numbers or a third part are
                // refused.
                case "--size" when value.Split('x', '×') is [var w, var h] &&
                        int.TryParse(w, out var width) && int.TryParse(h, out var height) && width > 0 && height > 0:
                    options = options with { Size = new Size(width, height) };
                    break;
                default:
                    // Needs a value here because the call that would set it is skipped when there
                    // is no finder. The general message is then used.
                    string? trouble = null;
                    if (findShow?.Invoke(name, value, out trouble) is not { } show)
                    {
                        problem = trouble ?? $"Can't understand {name} {value}";
                        return null;
                    }

                    options = options with { Show = show };
                    break;
            }
        }

        // A show from the finder takes precedence. A seed alone is enough for a fight, with an
        // empty list of cards; cards alone leave the seed null.
        if (options.Show == null && (cards.Length > 0 || seed != null))
        {
            options = options with { Show = stage => FightShow.Show(stage, seed, cards) };
        }

        // Can't be checked inside the loop, because --dev may come after the options that need it.
        if ((options.Commands.Length > 0 || options.Record != null) && !options.IsDev)
        {
            problem = "--command and --record need --dev";
            return null;
        }

        if (!options.IsServer && (options.Port != 0 || !options.Address.Equals(IPAddress.Loopback) || options.Maintenance != null || options.MinBuild != null))
        {
            problem = "--port, --address, --maintenance and --min-build need \"serve\"";
            return null;
        }

        if (options.IsServer && options.Server != null)
        {
            problem = "\"serve\" starts a server, and --server joins another one. Use only one of them";
            return null;
        }

        return options;
    }

    /// <summary>Reads a number of minutes, up to one year.</summary>
    private static bool TryReadMinutes(string text, out TimeSpan time)
    {
        // Signs, spaces and numbers too large for an int fail here and leave 0, so the next line
        // can still compute a time. The highest number accepted is 525600, which is 365 days.
        var isNumber = int.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out var minutes);
        time = TimeSpan.FromMinutes(minutes);
        return isNumber && time <= TimeSpan.FromDays(365);
    }

    /// <summary>
    /// Applies an option that takes no value, such as --fresh. Returns null if there is no such option.
    /// </summary>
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
