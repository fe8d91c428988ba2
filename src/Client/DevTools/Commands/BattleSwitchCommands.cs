using Kesh.Client.DevTools.Terminal;
using Kesh.Client.Foundation.Debugging;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Client.DevTools.Commands;

/// <summary>What helps to look into battles.</summary>
internal static class BattleSwitchCommands
{
    private const float HighestSpeed = 100f;

    private static Tweaks Tweaks => ConsoleCommands.Get<Tweaks>();

    public static void Register()
    {
        Add("battle_logs", "Включает отображение боевых логов", ToggleLogs);
        Add("damagelog", "вывести лог урона", static () => Streams.Raise(UiEvent.ShowDamageLog));
        Add("use_card", "use first battle card", static () => Streams.Raise(DebugEvent.UseBattleCard));
        Add("top", "show top dps units", ShowTop);
        Add("enable_immortality", "enable immortality", static () => SetImmortality(true));
        Add("disable_immortality", "disable immortality", static () => SetImmortality(false));
        Add("set_fight_speed_factor", "set fight speed factor", SetSpeed);
        ConsoleCommands.Add("log_hp", "enable battle hp log", static (int value) => Tweaks.EnableBattleHpLog = Tweaks.ShowBattleUnitIds = value != 0);
        ConsoleCommands.Add("skip_blue_mobs", "Skip Blue mobs", static (int value) => Tweaks.ForceSkipBlueMobs = value != 0);
        ConsoleCommands.Add("skip_red_mobs", "Skip Red mobs", static (int value) => Tweaks.ForceSkipRedMobs = value != 0);
    }

    private static void Add(string name, string help, Delegate method) =>
        ConsoleCommands.Add(name, help, method, ConsoleCategory.Fight, ConsoleSection.Battle);

    /// <summary>All on, unless they are.</summary>
    private static void ToggleLogs()
    {
        var tweaks = Tweaks;
        tweaks.SetBattleLogs(!(tweaks.EnableBattleHpLog && tweaks.EnableUnitViewLogs.Value && tweaks.EnableBattleUnitLogs.Value
            && tweaks.VisualizeHpInBattle.Value && tweaks.VisualizeTalentCooldownInBattle.Value
            && tweaks.VisualizeIdsInBattle.Value && tweaks.EnableAdvansedBotLogs));
    }

    private static void SetImmortality(bool isOn)
    {
        Tweaks.SkipDamage.Value = isOn;
        LogWindow.Hide();
    }

    /// <summary>Without speed a fight never ends, and with too much a single frame has to fight all of it.</summary>
    private static void SetSpeed(float factor)
    {
        if (factor is > 0f and <= HighestSpeed)
        {
            Tweaks.FightSpeedFactor = factor;
            LogWindow.Hide();
        }
        else
        {
            throw new CommandRefused($"The factor is above 0 and at most {HighestSpeed}");
        }
    }

    private static void ShowTop()
    {
        var cards = ConsoleCommands.Get<Storage>().Cards.Values.Select(static card => (card.Title, Dps: 1f / card.AttackCooldown * card.Damage));
        foreach (var (title, dps) in cards.OrderBy(static card => card.Dps))
        {
            Log.Info($"{title}, {dps}");
        }
    }
}
