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

    /// <summary>Of the server's own: the map of a run that has yet to begin.</summary>
    private const string ChosenMap = "adventureChosenMap";

    /// <summary>Of the server's own: how many matches of the run were won.</summary>
    private const string Victories = "adventureVictories";

    private readonly Player _player = new(call.State, storage);

    /// <summary>None for bots that don't belong to adventures.</summary>
    public static AdventureDifficulty? FindDifficulty(Storage storage, int botId) =>
        (storage.Bots.GetValueOrDefault(botId)?.Type as Bot.AdventureBot)?.Difficulty;

    /// <summary>The player chooses his company now. He keeps the map until the first match: the run may come to nothing.</summary>
    /// <param name="itemId">The map that it will take; 0: none.</param>
    public void Start(int itemId)
    {
        RestoreMaps();
        if (itemId != 0 && !HasMap(itemId))
        {
            throw new Refusal("NO_MAP");
        }

        call.Account.Hidden[ChosenMap] = itemId;
        call.Answer(LastRestore);
    }

    /// <summary>The first match of a run takes the map.</summary>
    public void BeginMatch()
    {
        if (!call.Account.Hidden.ContainsKey(ChosenMap))
        {
            return;
        }

        var map = call.Account.Hidden.GetInt(ChosenMap);
        call.Account.Hidden.Unset(ChosenMap);
        map = HasMap(map) ? map : 0;
        if (map != 0)
        {
            var items = _player.Map("items");
            items[$"{map}"] = items.GetInt($"{map}") - 1;
        }

        call.Account.Hidden[MapInUse] = map;
        call.Account.Hidden[Victories] = 0;
        new QuestBook(_player, storage).Count(new AdventureStarted(map));
    }

    /// <summary>
    /// What lies where the run's map leads, by how hard the beaten bot was. A run ends with the first defeat, and with its last match.
    /// </summary>
    public Amf? PayForMap(FightResultType result)
    {
        BeginMatch(); // Word of it may have got lost.
        var map = storage.Items.GetValueOrDefault(call.Account.Hidden.GetInt(MapInUse))?.Type as Item.TreasureMapItem;
        var victories = call.Account.Hidden.GetInt(Victories) + (result == FightResultType.Victory ? 1 : 0);
        call.Account.Hidden[Victories] = victories;
        if (result == FightResultType.Defeat || victories >= storage.AdventureSettings.MaxMatches)
        {
            call.Account.Hidden[MapInUse] = 0;
        }

        if (result != FightResultType.Victory || FindDifficulty(storage, call.Request.GetInt("botId")) is not { } difficulty
            || map?.Bonuses.Find(entry => entry.Difficulty == difficulty) is not { } buried)
        {
            return null;
        }

        var rewards = new RewardGiver(_player, storage, call.Now);
        rewards.Give(buried.BonusId);
        return rewards.Log;
    }

    private bool HasMap(int itemId) =>
        storage.Items.GetValueOrDefault(itemId)?.Type is Item.TreasureMapItem && _player.Map("items").GetInt($"{itemId}") > 0;

    /// <summary>With the first run of a day the free maps are there again. Who has more than the day gives keeps them.</summary>
    private void RestoreMaps()
    {
        var last = DateTimeOffset.FromUnixTimeSeconds((long)call.State.GetDouble(LastRestore));
        if (last.UtcDateTime.Date < call.Now.UtcDateTime.Date
            && storage.AdventureSettings is { CurrencyItem: { } map, CurrencySkillLimit: { } limit })
        {
            var items = _player.Map("items");
            items[$"{map.Id}"] = Math.Max(items.GetInt($"{map.Id}"), _player.GetSkill(limit.Code));
            call.State[LastRestore] = (double)call.Now.ToUnixTimeSeconds();
        }
    }
}
