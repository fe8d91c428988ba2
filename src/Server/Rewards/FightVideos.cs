using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;

namespace Kesh.Server.Rewards;

/// <summary>
/// Extra rewards for the next duel or the next adventure battle if the player watches a video before it. Each of the
/// two has its own daily limit.
/// </summary>
internal sealed class FightVideos(Amf state, Storage storage)
{
    public static readonly Kind Duel =
        new("pvpVideoCounter", "pvpTimeLastResetVideoCounter", "pvpVideoBonusIsActive", static storage => storage.VideoSettings.PvpVideoDailyLimit);

    public static readonly Kind Adventure = new(
        "adventureVideoCounter", "adventureTimeResetVideo", "adventureVideoBonusIsActive",
        static storage => storage.VideoSettings.AdventureVideoDailyLimit);

    public void Arm(Kind kind, DateTimeOffset now)
    {
        if (DateTimeOffset.FromUnixTimeSeconds(state.GetLong(kind.ResetTime)).UtcDateTime.Date < now.UtcDateTime.Date)
        {
            state[kind.ResetTime] = (double)now.ToUnixTimeSeconds();
            state[kind.Counter] = 0;
        }

        if (state.GetInt(kind.Counter) >= kind.Limit(storage))
        {
            throw new Refusal("NO_REWARD");
        }

        state[kind.Counter] = state.GetInt(kind.Counter) + 1;
        state[kind.IsActive] = 1;
    }

    /// <summary>
    /// Gives the extra reward for a battle and returns its log; null if the player didn't watch a video.
    /// </summary>
    public Amf? Pay(Kind kind, Player player, DateTimeOffset now)
    {
        if (!state.GetBool(kind.IsActive))
        {
            return null;
        }

        state[kind.IsActive] = 0;
        var rewards = new RewardGiver(player, storage, now);
        storage.VideoSettings.PvpVideoRewards.ForEach(rewards.Give);
        return rewards.Log;
    }

    /// <summary>The keys in the player's state and the daily limit of videos, for one type of battle.</summary>
    public sealed record Kind(string Counter, string ResetTime, string IsActive, Func<Storage, int> Limit);
}
