using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server.Month;

/// <summary>
/// Simulates a player who begins as a new player and plays every evening. They collect rewards, upgrade cards and spend
/// what they have. Each player has a real server of their own.
/// </summary>
internal sealed partial class MonthPlayer : LonePlayer
{
    private const int RewardWaits = 2;
    private const double SecondsToTake = 5;
    private const double SecondsToBuy = 15;
    private const double SecondsOfVideo = 20;

    /// <summary>A tutorial phase after the last one, for a player who has finished the tutorial.</summary>
    private const int TutorialIsOver = 1000;

    private readonly Storage _storage;
    private readonly IMatches _matches;
    private readonly Random _random;
    private readonly HashSet<string> _seen = [];
    private int _turn;
    private double _played;
    private double _dayStart;

    public MonthPlayer(Storage storage, Habits habits, IMatches matches, int seed)
        : base(storage, new DateTimeOffset(2027, 3, 2, 18, 0, 0, TimeSpan.Zero), hasTutorial: true)
    {
        (_storage, Habits, _matches, _random) = (storage, habits, matches, new Random(seed));
        if (habits.HasCompleteCards)
        {
            BeginWithCompleteCards();
        }

        See();
    }

    public Habits Habits { get; }

    /// <summary>Whether the player is in a hurry now, and leaves all rewards for another evening.</summary>
    public bool LeavesRewards { get; set; }

    public Diary Diary { get; } = new();

    public Leagues League => _storage.FindMyLeague(Player)!;

    /// <summary>Bots in the player's league that suit the player's bot level.</summary>
    public List<Bot> Bots => League.FindBots(Player.BotLevel);

    public int CastleLevel => Player.CastleLevel;

    /// <summary>
    /// All of the player's cards with their levels, the best first. The player puts the first cards of this list into
    /// their deck.
    /// </summary>
    public List<(Cards Card, int Level)> Cards =>
        [.. Player.CardIds.Select(id => (_storage.Cards[id], Player.GetCardLevel(id))).OrderByDescending(static card => Strength(card.Item1, card.Item2))];

    private Player Player => new(State, _storage);

    private int Gold => Player.GetMoney((int)MoneyId.Gold);

    private int Gems => Player.GetMoney((int)MoneyId.Gems);

    private int Keys => Player.GetMoney((int)MoneyId.Keys);

    private int Points => Player.GetSkill(Skill.BattlePassScores) + Player.GetMoney((int)MoneyId.DoubleToken);

    /// <summary>Plays one evening, and then moves the clock to the next evening.</summary>
    public void PlayDay()
    {
        Diary.Days.Add(new Diary.Day());
        var until = _played + (Habits.Minutes * 60);
        _dayStart = _played;
        Ask("fp");
        if (State.GetInt("tutorialPhaseIndex") < TutorialIsOver)
        {
            // New players begin with the tutorial's fight, which is always won here. Then the tutorial shows how to
            // take a reward and upgrade a card.
            Fight("duel");
            TakeAll();
            UpgradeNext();
            Ask("setTutorialPhase", ("tutorialPhaseIndex", TutorialIsOver));
        }

        if (Habits.BuysPass && Diary.Days.Count == 1)
        {
            var pass = _storage.BattlePassSettings.PremiumBankItem!;
            Buy("bankPendingAdd", "bought for money", Worth(pass.BonusBuy), ("id", pass.Id), ("transaction", "1"));
        }

        VisitNeighbours();
        while (_played < until)
        {
            TakeAll();
            Spend();
            Fight(Habits.Fights.Length > 0 ? Habits.Fights[_turn++ % Habits.Fights.Length] : FindBestFight());
        }

        if (!Habits.LeavesLastRewards)
        {
            TakeAll();
            Spend();
        }

        EndDay();
        Clock.Now = Clock.Now.Date.AddDays(Habits.DaysBetween).AddHours(18);
    }

    private void BeginWithCompleteCards()
    {
        State["rating"] = State["ratingMax"] = _storage.SortedLeagues[^2].Rating;
        State["castleLevel"] = _storage.CastleSettings.Levels[^1].Level;
        CardCollection.Complete(State, _storage);

        // The present errands and offers were chosen for a newcomer.
        foreach (var part in (string[])["quests", "questTypeResetTime", "offers", "dailyOffersDrawTime"])
        {
            State.Unset(part);
        }
    }

    private static double Strength(Cards card, int level)
    {
        var steps = card.Rarity!.Upgrades.Take(level - card.Rarity.StartLevel).ToList();
        return steps.Aggregate(1d, static (factor, step) => factor * (1 + (step.ExtraHp / 100))) + (card.Rarity.SortOrder * 0.01);
    }

    private void EndDay()
    {
        var day = Diary.Today;
        var times = Diary.Moments.Select(static moment => moment.Minute * 60).Where(time => time >= _dayStart).Append(_played).ToList();
        day.Dull = times.Prepend(_dayStart).Zip(times, static (one, next) => next - one).Max() / 60;
        (day.League, day.Rating, day.Gold, day.Gems) = (League.Ord, Player.Rating, Gold, Gems);
        (day.Cards, day.Levels) = (Player.CardIds.Count(), Player.CardIds.Sum(Player.GetCardLevel));
        var next = NextUpgrades().Select(step => step.Cards > 0 ? -1 : Math.Max(0, step.Gold - Gold)).ToList();
        day.Lacks = next.Where(static gold => gold >= 0).DefaultIfEmpty(-1).Min();
        day.NextUpgrades = NextUpgrades()
            .OrderBy(step => step.Cards * Diary.PriceOf($"{_storage.Cards[step.Id].Rarity!.Rarity}"))
            .Take(2).Sum(static step => step.Gold);
    }

    /// <summary>Returns a part of the state, or an empty map if it doesn't exist yet.</summary>
    private Amf Map(string part) => State.ContainsKey(part) ? State[part] : Amf.NewArray();

    private void Pass(string source, double seconds)
    {
        _played += seconds;
        Clock.Now += TimeSpan.FromSeconds(seconds);
        Diary[source].Seconds += seconds;
        if (_played > _dayStart + 86400)
        {
            throw new InvalidOperationException($"The evening doesn't end. The latest thing that took time belongs to \"{source}\"");
        }
    }

    /// <param name="worth">Average value of the reward according to the content, in gold.</param>
    private bool Take(string source, double worth, string name, params (string, Amf)[] fields)
    {
        var before = Possessions();
        if (!Get(source, worth, name, fields))
        {
            return false;
        }

        if (Possessions() == before)
        {
            Diary.EmptyRewards.Add($"{source}: {string.Join(", ", fields.Select(static field => $"{field.Item1} {field.Item2}"))}");
        }

        Diary.Today.Rewards++;
        Notice(source, isNew: false);
        Pass(source, SecondsToTake);
        return true;
    }

    /// <param name="worth">Average value of the contents minus the price, in gold.</param>
    private bool Buy(string name, string source, double worth, params (string, Amf)[] fields)
    {
        if (!Get(source, worth, name, fields))
        {
            return false;
        }

        Pass(source, SecondsToBuy);
        return true;
    }

    /// <summary>Sends a command and records what it changes. Returns false if the server refuses it.</summary>
    /// <param name="worth">
    /// Average value of what the command should give according to the content, in gold.
    /// </param>
    private bool Get(string source, double worth, string name, params (string, Amf)[] fields)
    {
        var (gold, gems, keys, cards, points) = (Gold, Gems, Keys, Holdings(), Points);
        if (Ask(name, fields).GetString("err").Length > 0)
        {
            return false;
        }

        var flow = Diary[source];
        flow.Times++;
        flow.Promised += worth;
        flow.Gold += Gold - gold;
        flow.Gems += Gems - gems;
        flow.Keys += Keys - keys;
        flow.Points += Points - points;
        Diary.Today.GoldIn += Math.Max(0, Gold - gold);
        Diary.Today.GoldOut += Math.Max(0, gold - Gold);
        Diary.Today.GemsIn += Math.Max(0, Gems - gems);
        Diary.Today.GemsOut += Math.Max(0, gems - Gems);
        if (name != "cardUpgrade")
        {
            flow.Cards += Holdings() - cards;
        }

        See();
        return true;
    }

    /// <summary>Describes everything that a reward can add to.</summary>
    private string Possessions() => string.Concat(
        ((string[])["money", "cards", "skills", "items", "emoji", "avatars", "avatarFrames"]).Select(part => Convert.ToBase64String(Map(part).Encode())));

    /// <summary>Returns the value of all cards that the player hasn't used for upgrades yet, in gold.</summary>
    private int Holdings() => Player.CardIds.Sum(id => Player.GetCardCount(id) * Diary.PriceOf($"{_storage.Cards[id].Rarity!.Rarity}"));

    /// <summary>
    /// Looks for things that the player has for the first time, and notes them in the diary once the first day has
    /// begun.
    /// </summary>
    private void See()
    {
        foreach (var thing in Player.CardIds.Select(id => $"card {_storage.Cards[id].Title}")
            .Append($"league {_storage.FindLeagueByRating(Player.RatingMax)?.Title}").Append($"castle {CastleLevel}")
            .Concat(((string[])["emoji", "avatars", "avatarFrames", "items"]).SelectMany(part => Map(part).Content.Keys.Select(id => $"{part} {id}"))))
        {
            if (_seen.Add(thing))
            {
                Notice(thing);
            }
        }
    }

    private void Notice(string what, bool isNew = true)
    {
        if (Diary.Days.Count > 0)
        {
            Diary.Today.News += isNew ? 1 : 0;
            Diary.Moments.Add((_played / 60, what, isNew));
        }
    }
}
