using System.Globalization;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;

namespace Kesh.Server.Quests;

/// <summary>A player's quests, with their progress and rewards.</summary>
internal sealed class QuestBook(Player player, Storage storage)
{
    public const int Open = 1;
    public const int RewardWaits = 2;
    public const int Taken = 3;

    /// <summary>
    /// Key for the time at which the player's latest day of play began, in Unix seconds. This is the time of their
    /// first login or command on that day.
    /// </summary>
    public const string LastDay = "lastDayTime";

    private readonly Amf _quests = player.Map("quests");

    private bool _hasDrawn;

    /// <summary>Number of times that each quest has been handed out.</summary>
    private readonly Amf _given = player.Map("questsGiven");

    /// <summary>Hands out new quests of each type whose reset time has passed.</summary>
    public void Renew(DateTimeOffset now)
    {
        var (resets, finished) = (player.Map("questTypeResetTime"), new List<Quest>());
        foreach (var type in storage.QuestTypes.Values)
        {
            var key = type.Id.ToString(CultureInfo.InvariantCulture);
            if (LastReset(type, now.UtcDateTime) is { } due && resets.GetDouble(key) < ToUnix(due))
            {
                resets[key] = ToUnix(due);
                Draw(type, finished, now);
                _hasDrawn = true;
            }
        }

        SendRewards(finished, now);
    }

    /// <summary>
    /// Sends all rewards that are due. Called before a new season resets the player's battle pass and league, because
    /// the rewards depend on them.
    /// </summary>
    public void SendRewards(DateTimeOffset now)
    {
        var finished = Held().FindAll(held => IsRewardDue(held.Quest, held.Entry));
        finished.ForEach(static held => held.Entry["status"] = Taken);
        SendRewards(finished.ConvertAll(static held => held.Quest), now);
    }

    /// <summary>
    /// Counts the current day for quests about playing on several days. Call this after handing out the day's new
    /// quests, so that the day counts for them too.
    /// </summary>
    public void CountDay(DateTimeOffset now)
    {
        var (day, last) = (DayOf(now.ToUnixTimeSeconds()), DayOf(player.State.GetDouble(LastDay)));
        if (day > last)
        {
            player.State[LastDay] = (double)now.ToUnixTimeSeconds();
            FutureMoments.Forget(player.State, LastDay);
            Count(new DayBegun(IsNext: day == last + 1));
        }
        else if (_hasDrawn)
        {
            Count();
        }
    }

    public void Count(params ReadOnlySpan<IDeed> deeds)
    {
        foreach (var deed in deeds)
        {
            CountOne(deed);
        }

        CountOne(new Standing(player, storage) { IsHandedOut = true });
    }

    /// <summary>Marks the quest's reward as taken. The caller has to give it.</summary>
    public Quest Take(int questId)
    {
        var entry = _quests.ContainsKey($"{questId}") ? _quests[$"{questId}"] : null;
        if (entry == null || storage.Quests.GetValueOrDefault(questId) is not { } quest || !IsRewardDue(quest, entry))
        {
            throw new Refusal("NO_REWARD");
        }

        entry["status"] = Taken;
        return quest;
    }

    /// <summary>Replaces an open quest with another one for the same slot. The new quest can't be replaced.</summary>
    public void Reroll(int questId, DateTimeOffset now)
    {
        var entry = _quests.ContainsKey($"{questId}") ? _quests[$"{questId}"] : null;
        if (entry?.GetInt("status") != Open || entry.GetInt("rerolled") > 0
            || storage.Quests.GetValueOrDefault(questId) is not { CanReroll: true } quest
            || FindFor(quest.Type!, quest.SlotId, now) is not [var next, ..])
        {
            throw new Refusal("CANT_REROLL");
        }

        _quests.Unset($"{questId}");
        Add(next, rerolled: 1);
    }

    /// <summary>
    /// Returns the number of the day to which a time belongs. A day begins when quests change, which needn't be at
    /// midnight.
    /// </summary>
    private double DayOf(double time) => Math.Floor((time - storage.QuestSettings.ResetMinutes.TotalSeconds) / TimeSpan.SecondsPerDay);

    private static double ToUnix(DateTime time) => (time - DateTime.UnixEpoch).TotalSeconds;

    private DateTime? LastReset(QuestTypes type, DateTime now)
    {
        // If today's reset is still to come, the latest one may have been a week ago.
        for (var i = 0; i <= 7; i++)
        {
            var time = now.Date.AddDays(-i) + storage.QuestSettings.ResetMinutes;
            if (time <= now && type.IsResetDay(now.Date.AddDays(-i).DayOfWeek))
            {
                return time >= storage.QuestSettings.ResetAfterTime ? time : null;
            }
        }

        return null;
    }

    private bool IsRewardDue(Quest quest, Amf entry) => entry.GetInt("status") == RewardWaits && !WaitsForPremium(quest, entry);

    /// <summary>Whether the quest is finished, but only players with the premium pass get its reward.</summary>
    private bool WaitsForPremium(Quest quest, Amf entry) => entry.GetInt("status") == RewardWaits && quest.IsPremium && !player.HasPremium;

    private bool IsImpossible(Quest quest, Amf entry) =>
        entry.GetInt("status") == Open && !Targets.CanAdvance(quest.Target, entry.GetInt("goal") - entry.GetInt("value"), player);

    /// <summary>Sends the rewards of several quests in one letter.</summary>
    private void SendRewards(List<Quest> finished, DateTimeOffset now)
    {
        if (finished.Count > 0)
        {
            new Mailbox(player, storage).Send(Letters.FinishedErrands, now, rewards => finished.ForEach(quest => rewards.Give(quest.BonusId)));
        }
    }

    /// <param name="finished">Receives the removed quests whose rewards are due.</param>
    private void Draw(QuestTypes type, List<Quest> finished, DateTimeOffset now)
    {
        // Drop quests that the content no longer has. Otherwise, the game would report them as errors for ever.
        foreach (var key in _quests.Content.Keys.Where(key => !storage.Quests.ContainsKey(int.Parse(key, CultureInfo.InvariantCulture))).ToList())
        {
            _quests.Unset(key);
        }

        foreach (var (quest, entry) in Held(type))
        {
            if (type.Behaviour == QuestTypes.BehaviourE.replace && IsRewardDue(quest, entry))
            {
                finished.Add(quest);
            }

            if (type.Behaviour == QuestTypes.BehaviourE.replace || entry.GetInt("status") == Taken || IsImpossible(quest, entry))
            {
                _quests.Unset($"{quest.Id}");
            }
        }

        foreach (var (slot, count) in type.SlotGenerate)
        {
            var room = type.SlotMax.GetValueOrDefault(slot, count)
                - Held(type).Count(held => held.Quest.SlotId == slot && !WaitsForPremium(held.Quest, held.Entry));
            foreach (var quest in FindFor(type, slot, now).Take(Math.Min(count, room)))
            {
                Add(quest, rerolled: 0);
            }
        }
    }

    /// <summary>
    /// Returns the quests that the player could get in the slot. Quests that they have got less often come first;
    /// otherwise the order is random.
    /// </summary>
    private Quest[] FindFor(QuestTypes type, int slot, DateTimeOffset now)
    {
        var choice = storage.Quests.Values.Where(quest => quest.Type == type && quest.SlotId == slot && IsFor(quest, now)).ToArray();
        Random.Shared.Shuffle(choice);
        return [.. choice.OrderBy(quest => _given.GetInt($"{quest.Id}"))];
    }

    private void Add(Quest quest, int rerolled)
    {
        _given[$"{quest.Id}"] = _given.GetInt($"{quest.Id}") + 1;
        _quests[$"{quest.Id}"] = new Amf
        {
            ["value"] = new Standing(player, storage).Advance(quest.Target, 0),
            ["goal"] = Targets.GoalOf(quest.Target), ["rerolled"] = rerolled, ["status"] = Open,
        };
    }

    /// <summary>
    /// Whether the player can get the quest. Quests whose goal they have already reached are left out, because they
    /// would be complete at once.
    /// </summary>
    private bool IsFor(Quest quest, DateTimeOffset now) =>
        !_quests.ContainsKey($"{quest.Id}") && quest.Target.Data != null && Targets.IsWithinReach(quest.Target, player, storage)
        && Targets.CanAdvance(quest.Target, Targets.GoalOf(quest.Target), player, divisor: 5)
        && player.Satisfies(quest.Conditions.Data, now)
        && new Standing(player, storage).Advance(quest.Target, 0) < Targets.GoalOf(quest.Target);

    private List<(Quest Quest, Amf Entry)> Held(QuestTypes? type = null)
    {
        var held = new List<(Quest, Amf)>();
        foreach (var (key, entry) in _quests.Content)
        {
            if (storage.Quests.TryGetValue(int.Parse(key, CultureInfo.InvariantCulture), out var quest)
                && (type == null || quest.Type == type))
            {
                held.Add((quest, entry));
            }
        }

        return held;
    }

    /// <summary>Counts one deed. If it completes quests, their completion counts as another deed.</summary>
    private void CountOne(IDeed deed)
    {
        new ChallengeBook(player, storage).Count(deed);
        new AdventureBook(player, storage).Count(deed);
        var completed = new List<Quest>();
        foreach (var (quest, entry) in Held())
        {
            if (entry.GetInt("status") != Open)
            {
                continue;
            }

            var goal = entry.GetInt("goal");
            var value = Math.Min(goal, deed.Advance(quest.Target, entry.GetInt("value")));
            entry["value"] = value;
            if (value >= goal)
            {
                entry["status"] = RewardWaits;
                completed.Add(quest);
            }
        }

        foreach (var group in completed.Where(quest => quest.Type != null).GroupBy(quest => quest.Type!))
        {
            var areAll = Held(group.Key).TrueForAll(held => held.Entry.GetInt("status") != Open);
            CountOne(new QuestsCompleted(group.Key, group.Count(), areAll));
        }
    }
}
