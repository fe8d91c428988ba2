/*
 * Visits the game as a simulated player and finds losses by comparing the player's state with
 * snapshots from the visit before. LookIn sends a request, runs the checks against the remembered
 * promises, letters, rewards and events, and then replaces these snapshots. PlayEvening begins
 * with the same visit, lets the player play, and goes on to the checks that need a played evening:
 * stuck tasks, rewards that stay after being taken, and spare copies. Findings go through Note
 * into three public dictionaries, which map a text to the days on which it was noticed.
 */
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server.Month;

/// <summary>
/// Plays the evenings of a simulated player and finds what goes wrong over a long time: tasks that can't be done,
/// offers that are of no use, and rewards that are lost.
/// </summary>
/// <param name="patience">
/// Number of evenings without any progress after which a task counts as impossible. Daily errands only count on the
/// evenings on which the player has them.
/// </param>
internal sealed partial class YearWatch(Storage storage, MonthPlayer player, int patience)
{
    private const int Open = 1;
    private const int RewardWaits = 2;

    /// <summary>
    /// Last seen state of each task by its displayed name; Evenings counts the evenings in a row
    /// without progress.
    /// </summary>
    private readonly Dictionary<string, (double Instance, int Value, int Evenings)> _progress = [];
    /// <summary>
    /// Cards that still needed copies at the last CheckOffers. That method replaces this set
    /// itself, after comparing with it, so Remember leaves it alone.
    /// </summary>
    private HashSet<Cards> _needed = [];
    private HashSet<string> _runningOffers = [];
    private Dictionary<string, int> _promised = [];
    private Dictionary<string, Amf> _letters = [];
    private int _spareCopies;
    private int _emptyRewards;

    /// <summary>Tasks that the player can't do, each with the days on which this was noticed.</summary>
    public SortedDictionary<string, List<int>> ImpossibleTasks { get; } = new(StringComparer.Ordinal);

    public SortedDictionary<string, List<int>> UselessOffers { get; } = new(StringComparer.Ordinal);

    public SortedDictionary<string, List<int>> LostRewards { get; } = new(StringComparer.Ordinal);

    private Player Player => new(player.State, storage);

    /// <summary>
    /// Counts from 1 in full periods of 24 hours: 23 hours after registration it is still day 1,
    /// after 25 hours day 2.
    /// </summary>
    private int Day => (player.Clock.Now - Player.Registered).Days + 1;

    public void PlayEvening()
    {
        LookIn();
        // LookIn has just refreshed these rewards, so they are the ones that wait before the
        // player plays.
        var waited = _earned;
        player.PlayDay();
        CheckTaken(waited);
        CheckTasks();
        CheckCopies();
        // The diary keeps growing, so entries that were reported on earlier evenings are skipped.
        foreach (var reward in player.Diary.EmptyRewards.Skip(_emptyRewards))
        {
            Note(LostRewards, $"nothing for {reward}");
        }

        _emptyRewards = player.Diary.EmptyRewards.Count;
        // Rewards earned during the evening must be in the snapshots, or the next visit couldn't
        // notice their loss.
        Remember();
    }

    /// <summary>Opens the game for a moment, without playing or taking any rewards.</summary>
    public void LookIn()
    {
        player.Ask("fp");
        CheckOffers();
        CheckPromises();
        CheckLetters();
        CheckEarned();
        CheckEvents();
        // Must come last, because it overwrites the snapshots that the checks above compare with.
        Remember();
    }

    /// <summary>
    /// Copies needed from this level up to the highest. With upgrade costs of 2, 4 and 10, a card
    /// at level 1 needs 14 more, and one at level 3 needs none.
    /// </summary>
    private static int RemainingCopies(Cards card, int level) => card.Rarity!.Upgrades.Skip(level).Sum(static step => step.CardCost);

    private void Remember()
    {
        (_promised, _letters) = (FindPromises(), FindLetters());
        RememberEarned();
    }

    private void Note(SortedDictionary<string, List<int>> findings, string what)
    {
        findings.TryAdd(what, []);
        findings[what].Add(Day);
    }

    /// <summary>
    /// A missing part of the state reads as an empty array, so callers can loop over it. That array
    /// isn't put into the state.
    /// </summary>
    private Amf Map(string part) => player.State.ContainsKey(part) ? player.State[part] : Amf.NewArray();

    private void CheckTasks()
    {
        foreach (var (id, entry) in Map("quests").Content)
        {
            var quest = storage.Quests[int.Parse(id)];
            // The day as instance makes a daily errand start from 0 each evening, while other
            // errands keep 0 as instance and are compared with their last value.
            Watch($"errand: {quest.Description}", quest.Target, entry, quest.Type!.IsDaily ? Day : 0, entry.GetInt("value"));
        }

        foreach (var (id, challenge) in Map("challenges").Content)
        {
            foreach (var (stage, part) in challenge["stages"].Content)
            {
                // Only the first task in a stage whose status isn't 3 is watched, so the ones
                // behind it gather no idle evenings.
                var tasks = part["tasks"].Content.Where(static task => task.Value.GetInt("status") != 3).Take(1);
                foreach (var (task, entry) in tasks)
                {
                    // Keys of stages and tasks count from 1, but the lists from 0: stage 2, task 1
                    // is Stages[1].Tasks[0].
                    var record = storage.Challenges[int.Parse(id)].Stages[int.Parse(stage) - 1].Tasks[int.Parse(task) - 1];
                    Watch($"career {id}, stage {stage}: {record.Title}", record.TaskId!.Target, entry, 0, entry.GetInt("value") + entry.GetInt("reached"));
                }
            }
        }

        foreach (var (id, adventure) in Map("adventures").Content)
        {
            foreach (var (stage, goals) in adventure["stages"].Content.Take(adventure.GetInt("openStages")))
            {
                foreach (var (task, entry) in goals.Content)
                {
                    var record = storage.AdventureTasks[int.Parse(task)];
                    // The start time tells a repeated event from its last run. The first level's
                    // target is enough, because Watch only looks at its type.
                    Watch($"event {id}, stage {stage}: {record.Title}", record.Stages[0].Target, entry, adventure.GetDouble("startTime"), entry.GetInt("done"));
                }
            }
        }
    }

    /// <param name="instance">Differs if the player has got the task anew and begins again at 0.</param>
    private void Watch(string name, TargetQuests target, Amf entry, double instance, int value)
    {
        var before = _progress.GetValueOrDefault(name);
        var start = before.Instance.Equals(instance) ? before.Value : 0;
        // A new instance resets the expected value but not the count. A daily errand that stays at
        // 0 on days 3, 8 and 9 therefore has three idle evenings.
        var evenings = entry.GetInt("status") == Open && value == start && !DependsOnPlayer(target) ? before.Evenings + 1 : 0;
        _progress[name] = (instance, value, evenings);
        // Equality reports a stuck task once; it is reported again only after the count has gone
        // back to 0 and reached the limit anew.
        if (evenings == patience)
        {
            Note(ImpossibleTasks, name);
        }
    }

    /// <summary>
    /// Whether the task may take any time, because it asks for a rating, for evenings in a row or for high levels.
    /// </summary>
    private bool DependsOnPlayer(TargetQuests target) => target.TargetTypesType switch
    {
        TargetQuests.TargetTypesE.LEAGUE => true,
        TargetQuests.TargetTypesE.LOGINCHAIN => player.Habits.DaysBetween > 1,
        TargetQuests.TargetTypesE.CARDLEVEL or TargetQuests.TargetTypesE.CASTLELEVEL =>
            player.Cards.Exists(static card => card.Level < card.Card.Rarity!.Upgrades.Count),
        _ => false,
    };

    private void CheckOffers()
    {
        // The player may have got the last copies that they needed while an offer was running.
        var needed = storage.Cards.Values
            .Where(card => card.Rarity != null && RemainingCopies(card, Player.GetCardLevel(card.Id)) > Player.GetCardCount(card.Id)).ToHashSet();
        var running = FindRunningOffers().ToDictionary(static offer => $"{offer.Id}");
        // An offer is judged only at the visit where it first appears, and one useless card reward
        // is enough to report it.
        foreach (var offer in running.Values.Where(offer => !_runningOffers.Contains($"{offer.Id}") && CardsOf(offer).Any(IsUseless)))
        {
            Note(UselessOffers, $"{offer.Title}{(offer.PriceAsExternal != null ? ", for money" : "")}");
        }

        foreach (var place in Map("dailyOffers").ToList())
        {
            var card = storage.Cards.GetValueOrDefault(place["bonusElement"].GetInt("cardId"));
            if (card != null && !needed.Contains(card) && !_needed.Contains(card))
            {
                Note(UselessOffers, $"{storage.Offers[place.GetInt("offerId")].Title}, of the day");
            }
        }

        (_needed, _runningOffers) = (needed, [.. running.Keys]);

        // A random reward is useless only if none of its possible cards is needed now or was at
        // the last visit.
        bool IsUseless(Bonus.BonusCard reward) =>
            !(reward.CardId is { } named ? [named] : storage.FindRandomCards(reward.Rarity, Player))
                .Exists(card => needed.Contains(card) || _needed.Contains(card));
    }

    /// <summary>
    /// The entry's "duration" is compared with the current time, so it holds an end in Unix seconds
    /// and not a length.
    /// </summary>
    private IEnumerable<Offers> FindRunningOffers() => Map("offers").Content
        .Where(entry => entry.Value.GetDouble("duration") > player.Clock.Now.ToUnixTimeSeconds())
        .Select(entry => storage.Offers[int.Parse(entry.Key)]);

    /// <summary>
    /// Covers the offer itself and all steps of its chain. Cards inside nested bundles aren't
    /// found.
    /// </summary>
    private IEnumerable<Bonus.BonusCard> CardsOf(Offers offer) => (offer.TypeAsChain?.List ?? []).Select(step => storage.Offers[step]).Append(offer)
        .SelectMany(static part => part.BonusId?.Elements ?? []).Select(static element => element.Data.Data).OfType<Bonus.BonusCard>();

    /// <summary>
    /// Returns how rare the random cards are that wait for the player: the rewards of finished tasks, and the cards of
    /// running offers.
    /// </summary>
    private Dictionary<string, int> FindPromises()
    {
        var promises = new Dictionary<string, int>();
        foreach (var offer in FindRunningOffers())
        {
            foreach (var reward in CardsOf(offer))
            {
                Add($"offer: {offer.Title}", reward);
            }
        }

        foreach (var (id, challenge) in Map("challenges").Content)
        {
            foreach (var (stage, part) in challenge["stages"].Content)
            {
                foreach (var (task, _) in part["tasks"].Content.Where(static task => task.Value.GetInt("status") == RewardWaits))
                {
                    var record = storage.Challenges[int.Parse(id)].Stages[int.Parse(stage) - 1].Tasks[int.Parse(task) - 1];
                    Add($"career {id}, stage {stage}: {record.Title}", record.Reward.Data as Bonus.BonusCard);
                }
            }
        }

        return promises;

        void Add(string name, Bonus.BonusCard? reward)
        {
            // Named cards can't change in rarity, so only random ones are promises.
            if (reward is { CardId: null, Rarity: { } rarity })
            {
                promises[name] = storage.FindRandomRarity(rarity, Player)!.SortOrder;
            }
        }
    }

    private void CheckPromises()
    {
        var now = FindPromises();
        // A lower sort order means less rare: 3 before and 2 now is a loss. A promise that is gone
        // counts as int.MaxValue and isn't reported here.
        foreach (var (name, rarity) in _promised.Where(promise => now.GetValueOrDefault(promise.Key, int.MaxValue) < promise.Value))
        {
            Note(LostRewards, $"less rare cards for {name}");
        }
    }

    private Dictionary<string, Amf> FindLetters() => Map("mail").Content
        .Where(static letter => !letter.Value.GetBool("deleted") && !letter.Value.GetBool("earned") && letter.Value["bonusLog"].AssocSize() > 0)
        .ToDictionary();

    private void CheckLetters()
    {
        var now = player.Clock.Now.ToUnixTimeSeconds();
        foreach (var (key, letter) in _letters)
        {
            // The title comes from the remembered letter, because the state may no longer contain
            // it.
            if (!Map("mail").ContainsKey(key) || Map("mail")[key].GetDouble("date_end") <= now)
            {
                Note(LostRewards, $"letter: {storage.Mailings[letter.GetInt("mailId")].Title}");
            }
        }
    }

    private void CheckCopies()
    {
        // Five copies of a card that needs three more are two spare ones. Cards that lack copies
        // count as 0, so they don't hide the surplus of others.
        var spare = Player.CardIds.Sum(id => Math.Max(0, Player.GetCardCount(id) - RemainingCopies(storage.Cards[id], Player.GetCardLevel(id))));
        if (spare > _spareCopies)
        {
            Note(LostRewards, "copies of complete cards");
        }

        _spareCopies = spare;
    }
}
