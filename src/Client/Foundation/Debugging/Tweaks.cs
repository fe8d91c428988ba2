using System.Reflection;
using R3;

namespace Kesh.Client.Foundation.Debugging;

/// <summary>
/// Switches for testing, all off in a new process. Only the console sets them: some by commands of their own, any by
/// <c>tweak NAME VALUE</c>. Readers that must react while a battle runs observe the reactive ones.
/// </summary>
public sealed class Tweaks
{
    public static Tweaks Instance { get; } = new();

    /// <summary>Every damage in a battle is written to the log.</summary>
    public bool EnableBattleHpLog { get; set; }

    /// <summary>A label on each unit names it.</summary>
    public bool ShowBattleUnitIds { get; set; }

    public ReactiveProperty<bool> EnableUnitViewLogs { get; } = new(false);

    /// <summary>The labels also show the units' cells.</summary>
    public ReactiveProperty<bool> EnableBattleUnitLogs { get; } = new(false);

    /// <summary>Numbers over units and castles, and for each damage.</summary>
    public ReactiveProperty<bool> VisualizeHpInBattle { get; } = new(false);

    public ReactiveProperty<bool> VisualizeTalentCooldownInBattle { get; } = new(false);

    public ReactiveProperty<bool> VisualizeIdsInBattle { get; } = new(false);

    /// <summary>Bots say why they place what where.</summary>
    public bool EnableAdvansedBotLogs { get; set; }

    /// <summary>The two values below hold in place of the game's settings.</summary>
    public bool OverrideBattleBoost { get; set; }

    public float OverrideBattleBoostFactor { get; set; }

    /// <summary>In seconds.</summary>
    public float OverrideBattleBoostTimer { get; set; }

    public bool OverrideBattleFinalBoost { get; set; }

    public float OverrideBattleFinalBoostFactor { get; set; }

    public float OverrideBattleFinalBoostTimer { get; set; }

    /// <summary>Only counts where nobody else plays.</summary>
    public float FightSpeedFactor { get; set; } = 1f;

    /// <summary>The master tells only its own player that a round starts.</summary>
    public bool BreakOpponentStartRound { get; set; }

    /// <summary>One's own units can't be hurt.</summary>
    public ReactiveProperty<bool> SkipDamage { get; } = new(false);

    public bool InfinitePreparation { get; set; }

    /// <summary>A bot places the player's own cards.</summary>
    public bool AutoPlay { get; set; }

    /// <summary>Also while the shop still has cards.</summary>
    public bool ForceShowFightButton { get; set; }

    public bool ForceSkipBlueMobs { get; set; }

    public bool ForceSkipRedMobs { get; set; }

    /// <summary>Never a bot that passes for a player.</summary>
    public bool ForceMatchRealPlayer { get; set; }

    /// <summary>Read once, when the room service starts.</summary>
    public ReactiveProperty<bool> DisableRegionPinger { get; } = new(false);

    /// <summary>Rewarded videos fail.</summary>
    public ReactiveProperty<bool> EmulateDisconnect { get; } = new(false);

    /// <summary>Nothing opens by itself above the home screen.</summary>
    public bool SkipPopupsOnStart { get; set; }

    public bool SkipRateUsPopup { get; set; }

    public bool DisableDebugInfo { get; set; }

    /// <summary>Whom the commands "bot_fight" and "bot_fight_coop" fight.</summary>
    public int BotId { get; set; }

    /// <summary>Numbers keep their values.</summary>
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

    /// <summary>All that "battle_logs" switches.</summary>
    public void SetBattleLogs(bool isOn)
    {
        EnableBattleHpLog = EnableAdvansedBotLogs = isOn;
        EnableUnitViewLogs.Value = EnableBattleUnitLogs.Value = VisualizeHpInBattle.Value = isOn;
        VisualizeTalentCooldownInBattle.Value = VisualizeIdsInBattle.Value = isOn;
    }
}
