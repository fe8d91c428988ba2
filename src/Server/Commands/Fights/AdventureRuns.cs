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

/// <summary>A player's adventure runs, the treasure maps that they can use in them, and the maps' rewards.</summary>
internal sealed class AdventureRuns(Call call, Storage storage)
{
    private const string LastRestore = "adventureLastRestore";

    /// <summary>Key in the hidden data for the id of the map that the current run uses.</summary>
    private const string MapInUse = "adventureMap";

    /// <summary>
    /// Key in the hidden data for the id of the map that the player has chosen for a run that hasn't started yet.
    /// </summary>
    private const string ChosenMap = "adventureChosenMap";

    /// <summary>Key in the hidden data for the number of runs that the player has started.</summary>
    private const string Runs = "adventureRuns";

    /// <summary>Key in the hidden data for the number of battles won in the run.</summary>
    private const string Victories = "adventureVictories";

    private readonly Player _player = new(call.State, storage);

    public AdventureRun Current => new(call.Account.Hidden.GetInt(Runs), call.Account.Hidden.GetInt(MapInUse));

    /// <summary>Returns null for bots that don't belong to adventures.</summary>
    public static AdventureDifficulty? FindDifficulty(Storage storage, int botId) =>
        (storage.Bots.GetValueOrDefault(botId)?.Type as Bot.AdventureBot)?.Difficulty;

    /// <summary>
    /// Saves which map the player has chosen for a run. The map is taken only at the first battle, because the player
    /// may still give up the run.
    /// </summary>
    /// <param name="itemId">Id of the map that the run will use; 0 for a run without a map.</param>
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

    /// <summary>Starts the run and takes its map, if this is the run's first battle.</summary>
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
        call.Account.Hidden[Runs] = call.Account.Hidden.GetInt(Runs) + 1;
        new QuestBook(_player, storage).Count(new AdventureStarted(map));
    }

    /// <summary>
    /// Gives the map's rewards for a victory, which depend on the difficulty of the beaten bot. Returns their log; null
    /// if there are none. Also ends the current run after a defeat or its last victory.
    /// </summary>
    /// <param name="run">
    /// The run in which the battle started; null if it isn't known. A late result may belong to an earlier run than the
    /// current one.
    /// </param>
    public Amf? PayForMap(FightResultType result, AdventureRun? run)
    {
        if (run == null)
        {
            BeginMatch(); // The report of the battle's start may have been lost.
        }

        var (number, mapId) = run ?? Current;
        var map = storage.Items.GetValueOrDefault(mapId)?.Type as Item.TreasureMapItem;
        if (number == Current.Number)
        {
            CountForRun(result);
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

    private void CountForRun(FightResultType result)
    {
        var victories = call.Account.Hidden.GetInt(Victories) + (result == FightResultType.Victory ? 1 : 0);
        call.Account.Hidden[Victories] = victories;
        if (result == FightResultType.Defeat || victories >= storage.AdventureSettings.MaxMatches)
        {
            call.Account.Hidden[MapInUse] = 0;
        }
    }

    private bool HasMap(int itemId) =>
        storage.Items.GetValueOrDefault(itemId)?.Type is Item.TreasureMapItem && _player.Map("items").GetInt($"{itemId}") > 0;

    /// <summary>
    /// Refills the free kind of treasure map at the player's first run of each day. Players who have more of these maps
    /// than the limit keep them all.
    /// </summary>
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
