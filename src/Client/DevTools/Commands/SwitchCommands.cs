using Kesh.Client.Foundation.Debugging;
using Kesh.Core.Events;
using R3;
using System.Globalization;
using System.Reflection;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Commands that set switches.</summary>
internal static class SwitchCommands
{
    private static readonly PropertyInfo[] Switches = typeof(Tweaks).GetProperties(BindingFlags.Public | BindingFlags.Instance);

    private static Tweaks Tweaks => ConsoleCommands.Get<Tweaks>();

    public static void Register()
    {
        ConsoleCommands.Add("tweak", "set any switch", Set);
        ConsoleCommands.Add("disable_all_tweaks", "all switches off; numbers stay", Tweaks.DisableAll);
        ConsoleCommands.Add("full_battle_logging", "all that a battle can tell", Tweaks.FullBattleLogging);
        ConsoleCommands.Add("app_paused", "the system pauses the game (1) or lets it go on (0)", static (int value) =>
            Streams.Raise(UiEvent.AppPausedChanged, value != 0));
        ConsoleCommands.Add("app_focus", "the window gets the focus (1) or loses it (0)", static (int value) =>
            Streams.Raise(UiEvent.AppFocusChanged, value != 0));
        ConsoleCommands.Add("bot_fight", "reload and fight the bot of the switch BotId", static () => Begin("run_certain_bot_fight"));
        ConsoleCommands.Add("bot_fight_coop", "the same by twos", static () => Begin("run_certain_bot_fight_coop"));
        ConsoleCommands.Add(
            "disable_debug_info", "Disable debug info", static () => Tweaks.DisableDebugInfo = true);
    }

    private static Task Begin(string fight) => CommandLine.Run(["reload", $"{fight} {Tweaks.BotId}"]);

    /// <param name="name">A property of <see cref="Tweaks"/>, in whatever case.</param>
    /// <param name="value">A number; for switches 0 or 1.</param>
    private static void Set(string name, float value)
    {
        var tweaks = Tweaks;
        var property = Array.Find(Switches, found => found.Name.Equals(name, StringComparison.OrdinalIgnoreCase))
            ?? throw new CommandRefused($"There is no switch \"{name}\", only {string.Join(", ", Switches.Select(static known => known.Name))}");
        if (property.GetValue(tweaks) is ReactiveProperty<bool> reactive)
        {
            reactive.Value = value != 0f;
        }
        else
        {
            property.SetValue(tweaks, property.PropertyType == typeof(bool)
                ? value != 0f
                : Convert.ChangeType(value, property.PropertyType, CultureInfo.InvariantCulture));
        }
    }
}
