using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>Each season has its own pass: its points, its premium part and the rewards taken from it end with it.</summary>
internal static class SeasonRules
{
    public static readonly string[] Parts = ["skills", "battlePassRewardCollected", "battlePassLastSeasonTime"];

    public static void Refresh(Amf state, Storage storage, DateTimeOffset now)
    {
        // The game does the same by itself whenever this time lies before the season's start.
        var start = (storage.SeasonSettings.GetCurrentSeasonStart(now.UtcDateTime) - DateTime.UnixEpoch).TotalSeconds;
        if (state.GetDouble("battlePassLastSeasonTime") >= start)
        {
            return;
        }

        var player = new Player(state, storage);
        player.SetSkill(Player.BattlePassScores, 0);
        player.SetSkill(Player.BattlePassPremium, 0);
        state["battlePassRewardCollected"] = new Amf { ["free"] = Amf.NewArray(), ["premium"] = Amf.NewArray() };
        state["battlePassLastSeasonTime"] = start;
    }
}
