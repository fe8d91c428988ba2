/*
 * Registers commands that change how battles run or what they show. Most of them write to the
 * shared Tweaks object, either directly or by property name through SwitchCommands.Set, and battle
 * code can read the values there. The others raise events or compute a list from the content. The
 * local Add puts commands into the battle section; those added through ConsoleCommands directly
 * give no category or section.
 */
using Kesh.Client.DevTools.Terminal;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Events;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Commands that help to examine battles.</summary>
internal static class BattleSwitchCommands
{
    private static Tweaks Tweaks => ConsoleCommands.Get<Tweaks>();

    public static void Register()
    {
        Add("battle_logs", "Включает отображение боевых логов", ToggleLogs);
        Add("damagelog", "вывести лог урона", static () => LogHistory.TellForConsole(static () => Streams.Raise(UiEvent.ShowDamageLog)));
        Add("use_card", "use first battle card", UseFirstCard);
        Add("top", "show top dps units", ShowTop);
        Add("enable_immortality", "enable immortality", static () => SetImmortality(true));
        Add("disable_immortality", "disable immortality", static () => SetImmortality(false));
        Add("set_fight_speed_factor", "set fight speed factor", SetSpeed);
        // One number sets both switches, so the hp log and the unit ids go on and off together.
        ConsoleCommands.Add("log_hp", "enable battle hp log", static (int value) =>
            Tweaks.EnableBattleHpLog = Tweaks.ShowBattleUnitIds = value != 0);
        ConsoleCommands.Add("skip_blue_mobs", "Skip Blue mobs", static (int value) => Tweaks.ForceSkipBlueMobs = value != 0);
        ConsoleCommands.Add("skip_red_mobs", "Skip Red mobs", static (int value) => Tweaks.ForceSkipRedMobs = value != 0);
    }

    private static void Add(string name, string help, Delegate method) =>
        ConsoleCommands.Add(name, help, method, ConsoleCategory.Fight, ConsoleSection.Battle);

    /// <summary>
    /// Switches on most logs and labels for battles. If all of these are already on, switches them off.
    /// </summary>
    private static void ToggleLogs()
    {
        var tweaks = Tweaks;
        // One switch that is off is enough to make the inner condition false, so with six of the
        // seven on, the call switches logs on. Only a further call, with all seven on, switches
        // them off.
        tweaks.SetBattleLogs(!(tweaks.EnableBattleHpLog && tweaks.EnableUnitViewLogs.Value && tweaks.EnableBattleUnitLogs.Value
            && tweaks.VisualizeHpInBattle.Value && tweaks.VisualizeTalentCooldownInBattle.Value
            && tweaks.VisualizeIdsInBattle.Value && tweaks.EnableAdvansedBotLogs));
    }

    private static void SetImmortality(bool isOn)
    {
        // The switch is found by its name and takes a number, hence 1 or 0 for a bool. nameof
        // makes the compiler notice when the property is renamed.
        SwitchCommands.Set(nameof(Tweaks.SkipDamage), isOn ? 1f : 0f);
        LogWindow.Hide();
    }

    private static void SetSpeed(float factor)
    {
        SwitchCommands.Set(nameof(Tweaks.FightSpeedFactor), factor);
        LogWindow.Hide();
    }

    private static void UseFirstCard()
    {
        if (!ScreenType.HudNew.IsOpened())
        {
            throw new CommandRefused("it works only in fight");
        }

        var isTaken = false;
        // The subscription lasts only while UseBattleCard is raised. ReserveBuyCardUnit must
        // therefore be raised within that call to count as success; if it came later, the command
        // would already have been refused.
        using (Streams.Subscribe<bool>(UiEvent.ReserveBuyCardUnit, _ => isTaken = true))
        {
            Streams.Raise(DebugEvent.UseBattleCard);
        }

        if (!isTaken)
        {
            throw new CommandRefused("No card can be used now");
        }
    }

    private static void ShowTop()
    {
        // Damage per second: a cooldown of 2 and a damage of 50 give 1 / 2 * 50 = 25. Starting
        // with 1f keeps the division from being cut to a whole number.
        var cards = ConsoleCommands.Get<Storage>().Cards.Values.Select(static card => (card.Title, Dps: 1f / card.AttackCooldown * card.Damage));
        // The order is ascending, so the strongest card is the last line.
        ConsoleCommands.Tell([.. cards.OrderBy(static card => card.Dps).Select(static card => $"{card.Title}, {card.Dps}")]);
    }
}
