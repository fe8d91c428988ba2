using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Rewards;
using Kesh.Server.Seasons;
using Kesh.Server.Shop;

namespace Kesh.Server.Commands.Rewards;

/// <summary>Gives the rewards of the battle pass, and sells its stages.</summary>
internal sealed class BattlePassCommands(Storage storage)
{
    public void Register(CommandTable table)
    {
        // The server starts a new season's battle pass before it runs any command, so this command only returns the new
        // state. The game reads these parts of the state from the command's results.
        table.Add("battlePassCheckSeason", call => call.Answer(SeasonPass.Parts));
        table.Add("battlePassRewardCollect", Collect);
        table.Add("battlePassBuyRewardLevel", BuyLevel);
        table.Add("battlePassGetRewardLastSeason", TakeLeftovers);
    }

    private void Collect(Call call)
    {
        var player = new Player(call.State, storage);
        var (points, isPremium) = (call.Request.GetInt("points"), call.Request.GetBool("isPremium"));
        var stage = storage.SeasonSettings.GetBattlePassSeason(call.Now.UtcDateTime)?.Stages.Find(s => s.Points == points);
        var collected = player.Map("battlePassRewardCollected")[isPremium ? "premium" : "free"];
        if (stage == null || player.GetSkill(Skill.BattlePassScores) < points || (isPremium && !player.HasPremium)
            || collected.ContainsKey($"{points}"))
        {
            throw new Refusal("NO_REWARD");
        }

        collected[$"{points}"] = 1;
        RewardGiver.Answer(
            call, player, storage, rewards => rewards.Give(isPremium ? stage.PremiumBonus : stage.Bonus));
    }

    /// <summary>
    /// Sells the next stage. The game receives the new points and the money that is left with the changed state.
    /// </summary>
    private void BuyLevel(Call call)
    {
        var player = new Player(call.State, storage);
        var season = storage.SeasonSettings.GetBattlePassSeason(call.Now.UtcDateTime);
        if (season?.Stages.Exists(stage => stage.Points > player.GetSkill(Skill.BattlePassScores)) != true)
        {
            throw new Refusal("CANT_BUY");
        }

        Till.Pay(call, player, storage, storage.BattlePassSettings.StageCost);
        player.RaisePass(season, stages: 1);
    }

    /// <summary>
    /// Gives the gold for one past season's battle pass: for rewards that the player reached but didn't take, and for
    /// levels after the last stage. The latest season comes first, because the game shows the seasons in this order.
    /// </summary>
    private void TakeLeftovers(Call call)
    {
        var player = new Player(call.State, storage);
        var leftovers = player.Map(SeasonPass.Leftovers);
        if (leftovers.AssocSize() == 0 || storage.GetMoneyType((int)MoneyId.Gold) is not { } gold)
        {
            throw new Refusal("NO_REWARD");
        }

        var (season, left) = leftovers.Content.Last();
        var reward = new Bonus(storage, new Amf { ["choice"] = "money", ["money"] = left.GetInt("money"), ["moneyType"] = gold.Code });
        leftovers.Unset(season);
        RewardGiver.Answer(call, player, storage, rewards => rewards.Give(reward));
    }
}
