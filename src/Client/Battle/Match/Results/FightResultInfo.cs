using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Client.Battle.Match.Results;

/// <summary>What the server has recorded for a battle, as read from its reply. Missing values are 0 or empty.</summary>
public sealed class FightResultInfo
{
    private const string Own = "bonusLog";
    private const string ForVideo = "videoBonus";
    private const string ForTreasureMap = "treasureMapBonus";

    public FightResultInfo(Amf reply, Storage storage)
    {
        var pushed = reply.ContainsKey("ev")
            ? reply["ev"].ToList().Find(static entry => entry.GetString("ec") == "fightResult")
            : null;
        var result = pushed?.ContainsKey("data") == true ? pushed["data"] : new Amf();
        Rating = result.GetInt("rating");
        RatingMax = result.GetInt("ratingMax");
        RatingDiff = result.GetInt("ratingDiff");
        BattlePassScoresDiff = result.GetInt("battleScoreDiff");
        DoubleTokens = result.GetInt("bpScoreDoubler");
        foreach (var key in (ReadOnlySpan<string>)[Own, ForVideo, ForTreasureMap])
        {
            Bonuses.AddRange(BonusLogInfo.CreateBonuses(reply, storage, key));
            Bonuses.AddRange(BonusLogInfo.CreateBonuses(result, storage, key));
        }

        Rewards = BonusLogInfo.CreateRewards(reply, storage, Own);
        var wrapped = new Amf { ["data"] = result };
        VideoAdRewards = [.. BonusLogInfo.CreateRewards(reply, storage, ForVideo), .. BonusLogInfo.CreateRewards(wrapped, storage, ForVideo)];
        TreasureMapRewards =
        [
            .. BonusLogInfo.CreateRewards(reply, storage, ForTreasureMap), .. BonusLogInfo.CreateRewards(wrapped, storage, ForTreasureMap),
        ];
    }

    public int Rating { get; }

    public int RatingMax { get; }

    public int RatingDiff { get; }

    public int BattlePassScoresDiff { get; }

    /// <summary>
    /// Battle pass points that the player got because their points were doubled. They are included in
    /// <see cref="BattlePassScoresDiff"/>.
    /// </summary>
    public int DoubleTokens { get; }

    public List<BonusInfo> Bonuses { get; } = [];

    /// <summary>
    /// Money in the reply's log of rewards, added up by currency. Battle pass points count as tokens.
    /// </summary>
    public List<RewardInfo> Rewards { get; }

    public List<RewardInfo> VideoAdRewards { get; set; }

    public List<RewardInfo> TreasureMapRewards { get; set; }
}
