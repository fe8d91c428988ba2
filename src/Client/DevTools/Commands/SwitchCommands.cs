using System.Globalization;
using System.Reflection;
using Kesh.Client.Foundation.Debugging;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using R3;

namespace Kesh.Client.DevTools.Commands;

/// <summary>
/// Commands that set the switches of <see cref="Foundation.Debugging.Tweaks"/>, simulate a pause or a change of focus,
/// and start fights against a chosen bot.
/// </summary>
internal static class SwitchCommands
{
    private const float HighestSpeed = 100f;

    /// <summary>
    /// Switches that change how fights run. <see cref="Set"/> refuses them in battles with other players.
    /// </summary>
    private static readonly string[] OfOwnFights =
    [
        nameof(Tweaks.FightSpeedFactor), nameof(Tweaks.SkipDamage), nameof(Tweaks.OverrideBattleBoost), nameof(Tweaks.OverrideBattleBoostFactor),
        nameof(Tweaks.OverrideBattleBoostTimer), nameof(Tweaks.OverrideBattleFinalBoost), nameof(Tweaks.OverrideBattleFinalBoostFactor),
        nameof(Tweaks.OverrideBattleFinalBoostTimer),
    ];

    private static readonly PropertyInfo[] Switches = typeof(Tweaks).GetProperties(BindingFlags.Public | BindingFlags.Instance);

    private static Tweaks Tweaks => ConsoleCommands.Get<Tweaks>();

    public static void Register()
    {
        ConsoleCommands.Add("tweak", "set any switch", Set);
        ConsoleCommands.Add("disable_all_tweaks", "all switches off; numbers stay", Tweaks.DisableAll);
        ConsoleCommands.Add("full_battle_logging", "all that a battle can tell", Tweaks.FullBattleLogging);
        ConsoleCommands.Add("app_paused", "the system pauses the game (1) or lets it go on (0)", static (int value) =>
            Streams.Raise(UiEvent.AppPausedChanged, IsOn(value)));
        ConsoleCommands.Add("app_focus", "the window gets the focus (1) or loses it (0)", static (int value) =>
            Streams.Raise(UiEvent.AppFocusChanged, IsOn(value)));
        ConsoleCommands.Add("bot_fight", "reload and fight the bot of the switch BotId", static () => Begin("run_certain_bot_fight"));
        ConsoleCommands.Add("bot_fight_coop", "the same by twos", static () => Begin("run_certain_bot_fight_coop"));
        ConsoleCommands.Add(
            "disable_debug_info", "Disable debug info", static () => Tweaks.DisableDebugInfo = true);
    }

    /// <summary>
    /// Refuses the command in battles with other players, because all games have to calculate the same fight.
    /// </summary>
    public static void RefuseAgainstPlayers()
    {
        if (ConsoleCommands.Get<IRoomClient>() is { InRoom: true, OfflineMode: false })
        {
            throw new CommandRefused("it works only with bot");
        }
    }

    /// <summary>Converts a switch's argument. Refuses anything but 0 and 1.</summary>
    private static bool IsOn(int value) => value is 0 or 1 ? value == 1 : throw new CommandRefused("1 is on and 0 is off");

    private static Task Begin(string fight) => CommandLine.Run(["reload", $"{fight} {Tweaks.BotId}"]);

    /// <param name="name">Name of a property of <see cref="Tweaks"/>. Upper and lower case don't matter.</param>
    /// <param name="value">The new value; 0 or 1 for a bool.</param>
    public static void Set(string name, float value)
    {
        var tweaks = Tweaks;
        var property = Array.Find(Switches, found => found.Name.Equals(name, StringComparison.OrdinalIgnoreCase))
            ?? throw new CommandRefused($"There is no switch \"{name}\", only {string.Join(", ", Switches.Select(static known => known.Name))}");
        Check(property.Name, value);
        if (OfOwnFights.Contains(property.Name))
        {
            RefuseAgainstPlayers();
        }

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

    private static void Check(string name, float value)
    {
        var (isSound, rule) = name switch
        {
            // Refuse 0, because a fight without frames ends at once. Refuse very high speeds, because a single frame
            // would have to calculate the whole fight.
            nameof(Tweaks.FightSpeedFactor) or nameof(Tweaks.OverrideBattleBoostFactor) or nameof(Tweaks.OverrideBattleFinalBoostFactor) =>
                (value is > 0f and <= HighestSpeed, $"is above 0 and at most {HighestSpeed}"),
            nameof(Tweaks.OverrideBattleBoostTimer) or nameof(Tweaks.OverrideBattleFinalBoostTimer) => (value >= 0f, "has no seconds below 0"),
            nameof(Tweaks.OverrideBattleBoost) when Tweaks.OverrideBattleBoostFactor == 0f =>
                (value == 0f, $"needs {nameof(Tweaks.OverrideBattleBoostFactor)} first"),
            nameof(Tweaks.OverrideBattleFinalBoost) when Tweaks.OverrideBattleFinalBoostFactor == 0f =>
                (value == 0f, $"needs {nameof(Tweaks.OverrideBattleFinalBoostFactor)} first"),
            nameof(Tweaks.BotId) =>
                (value == 0f || (value == (int)value && ConsoleCommands.Get<Storage>().Bots.ContainsKey((int)value)), "names a bot, or none with 0"),
            _ => (value is 0f or 1f, "is on with 1 and off with 0"),
        };
        if (!isSound)
        {
            throw new CommandRefused($"{name} {rule}");
        }
    }
}
