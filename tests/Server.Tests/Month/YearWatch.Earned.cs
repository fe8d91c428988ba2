using Kesh.Content.Adventure;
using Kesh.Content.Economy;
using Kesh.Server.Quests;
using Kesh.Server.Seasons;

namespace Kesh.Server.Month;

/// <content>
/// Notices rewards that the player has earned but not taken and that disappear, and events that never come or end too
/// early.
/// </content>
internal sealed partial class YearWatch
{
    private Dictionary<string, Earned> _earned = [];
    private HashSet<string> _oldLetters = [];
    private int _leftGold;

    /// <summary>Ends of the running events, in Unix seconds, by the events' ids and starts.</summary>
    private Dictionary<(int Id, double Start), double> _events = [];

    /// <summary>
    /// Events that aren't running although the player could have them, each with the time since when this has been so
    /// and the number of visits since then.
    /// </summary>
    private readonly Dictionary<int, (DateTimeOffset Since, int Visits)> _missingEvents = [];

    /// <summary>
    /// Gold that waits for the player because of past battle passes. It replaces rewards that they haven't taken.
    /// </summary>
    private int LeftGold => Map(SeasonPass.Leftovers).Content.Values.Sum(static season => season.GetInt("money"));

    /// <summary>Called after an evening with the rewards that waited at its beginning.</summary>
    private void CheckTaken(Dictionary<string, Earned> waited)
    {
        var left = FindEarned();
        foreach (var (_, reward) in waited.Where(reward => !player.LeavesRewards && reward.Value.CanTake && left.ContainsKey(reward.Key)))
        {
            Note(LostRewards, $"can't be taken: {reward.Source}");
        }
    }

    /// <summary>
    /// Finds rewards that waited for the player at their last visit and no longer do. The player must have got letters
    /// with them, or gold for those of the battle pass.
    /// </summary>
    private void CheckEarned()
    {
        var now = FindEarned();
        var letters = Map("mail").Content.Where(letter => !_oldLetters.Contains(letter.Key)).Select(static letter => letter.Value).ToList();
        foreach (var gone in _earned.Where(reward => !now.ContainsKey(reward.Key)).GroupBy(static reward => reward.Value.Letter, static reward => reward.Value))
        {
            var arrived = gone.Key is { } kind
                ? letters.Where(letter => letter.GetInt("mailId") == (int)kind).SelectMany(static letter => letter["bonusLog"].ToList())
                    .SelectMany(entry => Describe(new Bonus(storage, entry))).ToList()
                : [("gold", LeftGold - _leftGold)];
            foreach (var promised in gone.SelectMany(static reward => reward.Contents).GroupBy(static part => part.What, static part => part.Amount))
            {
                if (arrived.Where(part => part.What == promised.Key).Sum(static part => part.Amount) < promised.Sum())
                {
                    Note(LostRewards, $"{promised.Key} for {string.Join(", ", gone.Select(static reward => reward.Source).Distinct())}");
                }
            }
        }
    }

    private void CheckEvents()
    {
        double now = player.Clock.Now.ToUnixTimeSeconds();
        var running = FindEvents();
        foreach (var (entry, _) in _events.Where(entry => entry.Value > now && !running.ContainsKey(entry.Key)))
        {
            Note(LostRewards, $"event {storage.Adventures[entry.Id].Title}, which ended too early");
        }

        // The events take turns, and each of them pauses for at least its own duration.
        var longestPause = storage.Adventures.Values.Aggregate(TimeSpan.Zero, static (sum, adventure) => sum + (adventure.Duration * 2));
        foreach (var adventure in storage.Adventures.Values)
        {
            if (running.Keys.Any(entry => entry.Id == adventure.Id) || !Player.Satisfies(adventure.Conditions.Data, player.Clock.Now))
            {
                _missingEvents.Remove(adventure.Id);
                continue;
            }

            var (since, visits) = _missingEvents.GetValueOrDefault(adventure.Id, (player.Clock.Now, 0));
            if (player.Clock.Now - since > longestPause && visits > storage.Adventures.Count * 3)
            {
                Note(LostRewards, $"event {adventure.Title}, which doesn't come");
                (since, visits) = (player.Clock.Now, 0);
            }

            _missingEvents[adventure.Id] = (since, visits + 1);
        }
    }

    private void RememberEarned() =>
        (_earned, _oldLetters, _leftGold, _events) = (FindEarned(), [.. Map("mail").Content.Keys], LeftGold, FindEvents());

    private Dictionary<(int Id, double Start), double> FindEvents() => Map("adventures").Content
        .Where(static entry => entry.Value.GetInt("openStages") > 0)
        .Select(static entry => (Id: int.Parse(entry.Key), Start: entry.Value.GetDouble("startTime")))
        .ToDictionary(static entry => entry, entry => entry.Start + storage.Adventures[entry.Id].Duration.TotalSeconds);

    /// <summary>Returns all rewards that the player has earned but not taken yet.</summary>
    private Dictionary<string, Earned> FindEarned()
    {
        var earned = new Dictionary<string, Earned>();
        foreach (var (id, entry) in Map("quests").Content)
        {
            var quest = storage.Quests[int.Parse(id)];
            if (entry.GetInt("status") == RewardWaits && (!quest.IsPremium || Player.HasPremium))
            {
                earned[$"errand {id}"] = new("finished errands", Letters.FinishedErrands, [.. Describe(quest.BonusId)]);
            }
        }

        foreach (var (id, start) in FindEvents().Keys)
        {
            AddEvent(earned, storage.Adventures[id], start);
        }

        foreach (var reward in storage.SortedLeagues.SelectMany(static league => league.RatingRewards)
            .Where(reward => reward.Rating <= Player.RatingMax && !Map("leagueRewardsCollected").ContainsKey($"{reward.Rating}")))
        {
            earned[$"ladder {reward.Rating}"] = new("the ladder", Letters.LadderRewards, [.. Describe(reward.Bonus)]);
        }

        AddPass(earned);
        return earned;
    }

    private void AddEvent(Dictionary<string, Earned> earned, Adventures adventure, double start)
    {
        var (entry, points) = (Map("adventures")[$"{adventure.Id}"], Player.GetMoney(adventure.MoneyType!.Code));
        foreach (var (stage, goals) in entry["stages"].Content.Take(entry.GetInt("openStages")))
        {
            foreach (var (task, goal) in goals.Content.Where(static goal => goal.Value.GetInt("status") == RewardWaits))
            {
                var reached = storage.AdventureTasks[int.Parse(task)].Stages.Skip(goal.GetInt("stage") - 1)
                    .TakeWhile(level => Targets.GoalOf(level.Target) <= goal.GetInt("done", goal.GetInt("value")));
                foreach (var level in reached)
                {
                    points += level.Reward.Select(static reward => reward.Data).OfType<Bonus.BonusMoney>()
                        .Where(money => money.MoneyType == adventure.MoneyType).Sum(static money => money.Money);
                    earned[$"event {adventure.Id} {start} {stage} {task} {level.Index}"] =
                        new("tasks of an event", Letters.EventIsOver, [.. level.Reward.SelectMany(Describe)]);
                }
            }
        }

        foreach (var step in adventure.Progress.Where(step => step.Points <= points && !entry["rewards"].ContainsKey($"{step.Points}")))
        {
            earned[$"event {adventure.Id} {start} {step.Points}"] = new("points of an event", Letters.EventIsOver, [.. Describe(step.Reward)]);
        }
    }

    private void AddPass(Dictionary<string, Earned> earned)
    {
        var time = player.State.GetLong(PlayedSeason.Time);
        var season = storage.SeasonSettings.GetBattlePassSeason(DateTimeOffset.FromUnixTimeSeconds(time).UtcDateTime)!;
        var points = Player.GetSkill(Skill.BattlePassScores);
        foreach (var row in Player.HasPremium ? (string[])["free", "premium"] : ["free"])
        {
            foreach (var stage in season.Stages.Where(stage => stage.Points <= points && !Map("battlePassRewardCollected")[row].ContainsKey($"{stage.Points}")))
            {
                earned[$"pass {time} {row} {stage.Points}"] = new("the battle pass", null, [("gold", SeasonPass.GoldForLeftover)]);
            }
        }

        var levels = Math.Max(0, points - season.Stages[^1].Points) / season.BonusLevelPoints;
        if (levels > 0)
        {
            earned[$"pass {time}"] =
                new("levels after the battle pass", null, [("gold", levels * season.BonusLevelReward.Data.Money)], CanTake: false);
        }
    }

    /// <summary>Describes the rewards that the bundle always gives.</summary>
    private IEnumerable<(string What, int Amount)> Describe(Bonuses? bundle) =>
        bundle?.Behaviour == Bonuses.BehaviourE.each ? bundle.Elements.SelectMany(element => Describe(element.Data)) : [];

    /// <summary>Points of events are left out, because the player can't use them after the event.</summary>
    private IEnumerable<(string What, int Amount)> Describe(Bonus reward) => reward.Data switch
    {
        Bonus.BonusMoney money => storage.Adventures.Values.Any(adventure => adventure.MoneyType == money.MoneyType) ? []
            : [($"{money.MoneyType!.Title}", money.Money)],
        Bonus.BonusSkill skill => [($"{skill.Skill!.Code}", skill.Value)],
        Bonus.BonusCard card => [("cards", card.Count)],
        Bonus.BonusAnotherBonus another => Describe(another.Bonus),
        { } other => [(other.GetType().Name, 1)],
        null => [],
    };

    /// <param name="Source">What the player has done for the reward.</param>
    /// <param name="Letter">
    /// The kind of letter that contains the reward if the player doesn't take it; null if they get gold for it instead.
    /// </param>
    /// <param name="CanTake">Whether the player can take the reward now, and not only after the season.</param>
    private sealed record Earned(string Source, Letters? Letter, List<(string What, int Amount)> Contents, bool CanTake = true);
}
