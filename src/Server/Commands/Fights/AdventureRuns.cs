using Kesh.Content;
using Kesh.Content.Adventure;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Quests;
using Kesh.Server.Rewards;

namespace Kesh.Server.Commands.Fights;

/// <summary>The maps that open adventures, and what they lead to.</summary>
internal sealed class AdventureRuns(Call call, Storage storage)
{
    private const string LastRestore = "adventureLastRestore";

    /// <summary>Of the server's own: the map that the run was opened with.</summary>
    private const string MapInUse = "adventureMap";

    private readonly Player _player = new(call.State, storage);

    /// <summary>None for bots that don't belong to adventures.</summary>
    public static AdventureDifficulty? FindDifficulty(Storage storage, int botId) =>
        (storage.Bots.GetValueOrDefault(botId)?.Type as Bot.AdventureBot)?.Difficulty;

    /// <param name="itemId">The map that it takes; 0: none.</param>
    public void Start(int itemId)
    {
        RestoreMaps();
        if (itemId != 0)
        {
            var items = _player.Map("items");
            if (storage.Items.GetValueOrDefault(itemId)?.Type is not Item.TreasureMapItem || items.GetInt($"{itemId}") < 1)
            {
                throw new Refusal("NO_MAP");
            }

            items[$"{itemId}"] = items.GetInt($"{itemId}") - 1;
        }

        call.Account.Hidden[MapInUse] = itemId;
        new QuestBook(_player, storage).Count(new AdventureStarted(itemId));
        call.Answer(LastRestore);
    }

    /// <summary>What lies where the run's map leads, by how hard the beaten bot was. A run ends with the first match that isn't won.</summary>
    public Amf? PayForMap(FightResultType result)
    {
        var map = storage.Items.GetValueOrDefault(call.Account.Hidden.GetInt(MapInUse))?.Type as Item.TreasureMapItem;
        if (result != FightResultType.Victory)
        {
            call.Account.Hidden[MapInUse] = 0;
            return null;
        }

        if (FindDifficulty(storage, call.Request.GetInt("botId")) is not { } difficulty
            || map?.Bonuses.Find(entry => entry.Difficulty == difficulty) is not { } buried)
        {
            return null;
        }

        var rewards = new RewardGiver(_player, storage, call.Now);
        rewards.Give(buried.BonusId);
        return rewards.Log;
    }

    /// <summary>With the first run of a day the free maps are there again.</summary>
    private void RestoreMaps()
    {
        var last = DateTimeOffset.FromUnixTimeSeconds((long)call.State.GetDouble(LastRestore));
        if (last.UtcDateTime.Date < call.Now.UtcDateTime.Date
            && storage.AdventureSettings is { CurrencyItem: { } map, CurrencySkillLimit: { } limit })
        {
            _player.Map("items")[$"{map.Id}"] = _player.GetSkill(limit.Code);
            call.State[LastRestore] = (double)call.Now.ToUnixTimeSeconds();
        }
    }
}
