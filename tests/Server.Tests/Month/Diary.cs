namespace Kesh.Server.Month;

/// <summary>What a player got, spent and saw, day by day.</summary>
internal sealed class Diary
{
    /// <summary>In the bank; see what offers may cost.</summary>
    private static readonly Dictionary<string, int> CardPrices = new() { ["Common"] = 10, ["Rare"] = 80, ["Epic"] = 800, ["Legend"] = 4000 };

    private const int GoldForGem = 10;

    public static readonly string[] Fights = ["duel", "coop", "adventure"];

    public List<Day> Days { get; } = [];

    /// <summary>By what brought or took it: rewards of matches, the pass, upgrades …</summary>
    public SortedDictionary<string, Flow> Flows { get; } = new(StringComparer.Ordinal);

    /// <summary>When something was new, in minutes of play since the first start.</summary>
    public List<(double Minute, string What)> News { get; } = [];

    public Day Today => Days[^1];

    public Flow this[string source] => Flows.TryGetValue(source, out var flow) ? flow : Flows[source] = new Flow();

    public static int PriceOf(string rarity) => CardPrices[rarity];

    /// <summary>What came in from these sources, in gold.</summary>
    public double Worth(params string[] sources) => sources.Sum(source => this[source].Worth);

    /// <summary>What a minute of these fights brings, in gold, with what its keys open and its maps lead to.</summary>
    public double PerMinute(string fight)
    {
        var keys = Fights.Sum(other => this[other].Keys);
        var extra = fight == "adventure" ? this["maps"].Worth : this["keys"].Worth * this[fight].Keys / Math.Max(1, keys);
        return (this[fight].Worth + extra) / Math.Max(1, this[fight].Seconds) * 60;
    }

    internal sealed class Day
    {
        public int League { get; set; }

        public int Rating { get; set; }

        public int Cards { get; set; }

        /// <summary>Of all cards together.</summary>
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

        /// <summary>The longest time without anything new, in minutes of play.</summary>
        public double Dull { get; set; }

        /// <summary>Gold that the next upgrade of the deck lacks; below zero, cards lack.</summary>
        public int Lacks { get; set; }
    }

    internal sealed class Flow
    {
        public int Times { get; set; }

        public double Seconds { get; set; }

        public int Gold { get; set; }

        public int Gems { get; set; }

        public int Keys { get; set; }

        /// <summary>Cards, by their price in gold.</summary>
        public int Cards { get; set; }

        public double Worth => Gold + (GoldForGem * Gems) + Cards;
    }
}
