using System.Reflection;
using R3;

namespace Kesh.Client.Foundation.Debugging;

/// <summary>
/// Switches for testing, which are all off when the program starts. In the in-game console, <c>tweak NAME VALUE</c>
/// sets any of them. Some have a command of their own, too.
/// </summary>
public sealed class Tweaks
{
    public static Tweaks Instance { get; } = new();

    /// <summary>Whether all damage in battles is logged.</summary>
    public bool EnableBattleHpLog { get; set; }

    /// <summary>Whether a label above each unit shows its code, such as "PAN003".</summary>
    public bool ShowBattleUnitIds { get; set; }

    public ReactiveProperty<bool> EnableUnitViewLogs { get; } = new(false);

    /// <summary>Whether units' actions are logged and their labels show their cells.</summary>
    public ReactiveProperty<bool> EnableBattleUnitLogs { get; } = new(false);

    /// <summary>Whether the hit points of units and castles are shown as numbers.</summary>
    public ReactiveProperty<bool> VisualizeHpInBattle { get; } = new(false);

    public ReactiveProperty<bool> VisualizeTalentCooldownInBattle { get; } = new(false);

    public ReactiveProperty<bool> VisualizeIdsInBattle { get; } = new(false);

    /// <summary>Whether bots log each unit that they place.</summary>
    public bool EnableAdvansedBotLogs { get; set; }

    /// <summary>
    /// Whether <see cref="OverrideBattleBoostFactor"/> and <see cref="OverrideBattleBoostTimer"/> replace the values of
    /// the game's settings. Applies only to battles without other players.
    /// </summary>
    public bool OverrideBattleBoost { get; set; }

    public float OverrideBattleBoostFactor { get; set; }

    /// <summary>Time until fights speed up, in seconds.</summary>
    public float OverrideBattleBoostTimer { get; set; }

    public bool OverrideBattleFinalBoost { get; set; }

    public float OverrideBattleFinalBoostFactor { get; set; }

    public float OverrideBattleFinalBoostTimer { get; set; }

    /// <summary>
    /// Speed of fights, where 1 is normal. Applies only to battles without other players. A battle or adventure run
    /// that has begun keeps its speed.
    /// </summary>
    public float FightSpeedFactor { get; set; } = 1f;

    /// <summary>
    /// Whether the master, the game that leads a battle, starts rounds only for its own player. Used to test how the
    /// other players' games react.
    /// </summary>
    public bool BreakOpponentStartRound { get; set; }

    /// <summary>
    /// Whether units of the blue team, usually the player's, take no damage. Applies only to battles without other
    /// players.
    /// </summary>
    public ReactiveProperty<bool> SkipDamage { get; } = new(false);

    public bool InfinitePreparation { get; set; }

    /// <summary>Whether a bot places the player's cards. A change takes effect in the next battle.</summary>
    public bool AutoPlay { get; set; }

    /// <summary>Whether the button that starts the fight is shown even before the player has placed a card.</summary>
    public bool ForceShowFightButton { get; set; }

    public bool ForceSkipBlueMobs { get; set; }

    public bool ForceSkipRedMobs { get; set; }

    /// <summary>Whether the game searches for a real opponent even if the settings ask for a bot.</summary>
    public bool ForceMatchRealPlayer { get; set; }

    /// <summary>
    /// Whether the game doesn't measure the pings of the regions. A change takes effect at the next login.
    /// </summary>
    public ReactiveProperty<bool> DisableRegionPinger { get; } = new(false);

    /// <summary>Whether rewarded videos fail.</summary>
    public ReactiveProperty<bool> EmulateDisconnect { get; } = new(false);

    /// <summary>
    /// Whether offers, the daily bonus, announcements of maintenance and the question about the player's opinion don't
    /// open by themselves when the player comes home.
    /// </summary>
    public bool SkipPopupsOnStart { get; set; }

    public bool SkipRateUsPopup { get; set; }

    public bool DisableDebugInfo { get; set; }

    /// <summary>
    /// Id of the bot in fights that the commands "bot_fight" and "bot_fight_coop" start; 0 for the usual bots.
    /// </summary>
    public int BotId { get; set; }

    /// <summary>Switches everything off. Numbers keep their values.</summary>
    public void DisableAll()
    {
        foreach (var property in typeof(Tweaks).GetProperties(BindingFlags.Public | BindingFlags.Instance))
        {
            if (property.PropertyType == typeof(bool))
            {
                property.SetValue(this, false);
            }
            else if (property.GetValue(this) is ReactiveProperty<bool> reactive)
            {
                reactive.Value = false;
            }
        }
    }

    public void FullBattleLogging()
    {
        ShowBattleUnitIds = true;
        SetBattleLogs(true);
    }

    /// <summary>Sets all switches that the command "battle_logs" controls.</summary>
    public void SetBattleLogs(bool isOn)
    {
        EnableBattleHpLog = EnableAdvansedBotLogs = isOn;
        EnableUnitViewLogs.Value = EnableBattleUnitLogs.Value = VisualizeHpInBattle.Value = isOn;
        VisualizeTalentCooldownInBattle.Value = VisualizeIdsInBattle.Value = isOn;
    }
}
