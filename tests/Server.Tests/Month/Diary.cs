namespace Kesh.Server.Month;

/// <summary>Records what a player gets, spends and sees, day by day.</summary>
internal sealed class Diary
{
    /// <summary>Value of a card in gold, by its rarity. The prices of offers assume the same values.</summary>
    private static readonly Dictionary<string, int> CardPrices = new() { ["Common"] = 10, ["Rare"] = 80, ["Epic"] = 800, ["Legend"] = 4000 };

    public const int GoldForGem = 10;

    public static readonly string[] Fights = ["duel", "coop", "adventure"];

    public List<Day> Days { get; } = [];

    /// <summary>
    /// Moments at which the player got something new or took a reward, in minutes of play since their first start.
    /// </summary>
    public List<(double Minute, string What, bool IsNew)> Moments { get; } = [];

    /// <summary>Whether the player won each of their duels, in order. Leaves out the tutorial's duel.</summary>
    public List<bool> Duels { get; } = [];

    /// <summary>Rewards that the player has taken without getting anything for them.</summary>
    public List<string> EmptyRewards { get; } = [];

    public Day Today => Days[^1];

    /// <summary>
    /// Names of everything that gave or cost something, for example duels, the battle pass or upgrades.
    /// </summary>
    public IEnumerable<string> Sources => Days.SelectMany(static day => day.Flows.Keys).Distinct().Order(StringComparer.Ordinal);

    /// <summary>What a source has given and cost today.</summary>
    public Flow this[string source] => Today.Flows.TryGetValue(source, out var flow) ? flow : Today.Flows[source] = new Flow();

    public static int PriceOf(string rarity) => CardPrices[rarity];

    /// <summary>Returns what a source has given and cost in the last few days, or in all days.</summary>
    public Flow Sum(string source, int days = int.MaxValue)
    {
        var sum = new Flow();
        foreach (var flow in Days.TakeLast(days).Select(day => day.Flows.GetValueOrDefault(source)).OfType<Flow>())
        {
            sum.Add(flow);
        }

        return sum;
    }

    /// <summary>
    /// Returns the value of the gold, gems and cards that these sources have given, minus what they have cost, in gold.
    /// </summary>
    public double Worth(params string[] sources) => sources.Sum(source => Sum(source).Worth);

    /// <summary>
    /// Returns the average income per minute from a kind of fight, as its value in gold. Counts the last few days or
    /// all days.
    /// </summary>
    /// <remarks>
    /// This includes what the fight's keys open, what its maps give and, for duels, the rewards of the league ladder.
    /// </remarks>
    public double PerMinute(string fight, int days = int.MaxValue)
    {
        var own = Sum(fight, days);
        var keys = Fights.Sum(other => Sum(other).Keys);
        var extra = fight == "adventure" ? Sum("maps", days).Worth : Sum("keys").Worth * own.Keys / Math.Max(1, keys);
        extra += fight == "duel" ? Sum("ladder", days).Worth : 0;
        return (own.Worth + extra) / Math.Max(1, own.Seconds) * 60;
    }

    internal sealed class Day
    {
        public Dictionary<string, Flow> Flows { get; } = [];

        /// <summary>
        /// Number of duels in each league, and how many of them the player won. Leaves out a new player's first duels,
        /// because they are made easy.
        /// </summary>
        public Dictionary<int, (int Played, int Won)> RealDuels { get; } = [];

        public int League { get; set; }

        public int Rating { get; set; }

        public int Cards { get; set; }

        /// <summary>Sum of the levels of all cards, each counted from 0.</summary>
        public int Levels { get; set; }

        public int Gold { get; set; }

        public int Gems { get; set; }

        public int GoldIn { get; set; }

        public int GoldOut { get; set; }

        public int GemsIn { get; set; }

        public int GemsOut { get; set; }

        public int Duels { get; set; }

        public int WonDuels { get; set; }

        public int Chests { get; set; }

        public int Rewards { get; set; }

        public int Upgrades { get; set; }

        public int News { get; set; }

        /// <summary>Longest time in which the player got nothing new and took no reward, in minutes of play.</summary>
        public double Dull { get; set; }

        /// <summary>
        /// Gold that the player lacks for the cheapest upgrade for which they have enough cards; -1 if there is none.
        /// </summary>
        public int Lacks { get; set; }

        /// <summary>
        /// Price of the next two upgrades, in gold. These are the two upgrades whose missing cards are worth the least.
        /// </summary>
        public int NextUpgrades { get; set; }
    }

    internal sealed class Flow
    {
        public int Times { get; set; }

        public double Seconds { get; set; }

        public int Gold { get; set; }

        public int Gems { get; set; }

        public int Keys { get; set; }

        /// <summary>Value of the cards, in gold.</summary>
        public int Cards { get; set; }

        /// <summary>Points for the battle pass, and double stamps. Leaves out what duels make of stamps.</summary>
        public int Points { get; set; }

        /// <summary>
        /// Average of <see cref="Worth"/> and <see cref="Points"/> together, according to the content.
        /// </summary>
        public double Promised { get; set; }

        public double Worth => Gold + (GoldForGem * Gems) + Cards;

        public void Add(Flow other)
        {
            (Times, Seconds, Promised) = (Times + other.Times, Seconds + other.Seconds, Promised + other.Promised);
            Points += other.Points;
            (Gold, Gems, Keys, Cards) = (Gold + other.Gold, Gems + other.Gems, Keys + other.Keys, Cards + other.Cards);
        }
    }
}
