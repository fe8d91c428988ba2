namespace Kesh.Content.Battle;

/// <summary>A player that the game controls, such as an opponent or a co-op partner.</summary>
[DictionaryTemplate(10, "bots", "Bots", "Боты"), Titled]
public sealed partial class Bot : ContentEntity
{
    [Asset(AssetKind.Picture)] public string Avatar;
    [Asset(AssetKind.Picture)] public string Frame;

    /// <summary>
    /// Numbers of units that the bot may place in each round of a duel or an adventure. Rounds without an entry use the
    /// league's numbers.
    /// </summary>
    public List<SummonInfo> RoundRewards;
    [Share] public float EmojiPossibility;
    public float EmojiWaitingTime;

    /// <summary>
    /// The bot's decks. It draws one of them at random for each battle, but tutorial battles can give it other cards.
    /// </summary>
    [Required] public List<BotDeck> Decks;

    /// <summary>
    /// How well the bot chooses cells for its units. For each unit, it draws one of these entries by its probability.
    /// </summary>
    [Required] public List<BotPosData> Possibilities;

    /// <summary>
    /// Probability that the bot reacts to a lost or drawn round. For its next units, it then prefers columns in which a
    /// castle was hit.
    /// </summary>
    [Key("pRoundLoss"), Share] public float PRoundLoss;
    [Key("pRoundWin"), Share] public float PRoundWin;
    [Share] public float SelectMostBuffedCellPossibility;

    /// <summary>The bot's castle level. In adventures, it is added to the player's castle level.</summary>
    public int CastleLevel;

    [Union("TypeBot"), Required]
    [Variant<DefaultBot>("_default", "Default"), Variant<AdventureBot>("adventure")]
    public ContentEntity? Type;

    public sealed partial class DefaultBot : ContentEntity;

    public sealed partial class AdventureBot : ContentEntity
    {
        [Required] public partial Phrases? Name { get; }

        /// <summary>The lowest league in which the bot appears.</summary>
        [Required] public partial Leagues? League { get; }
        [Required] public partial AdventureDifficulty? Difficulty { get; }

        /// <summary>Number of lives; 0 for the usual number.</summary>
        [AtLeast(0), AtMost(4)] public int Lifes;
    }

    public sealed partial class SummonInfo : ContentEntity
    {
        [AtLeast(0)] public int StartSummons;
        [AtLeast(0)] public int WinSummons;
        [AtLeast(0)] public int DefeatSummons;
    }

    public sealed partial class BotDeck : ContentEntity
    {
        public string TechName;
        [Required] public List<BotCard> Cards;

        public sealed partial class BotCard : ContentEntity
        {
            [Required] public partial Cards? Card { get; }

            /// <summary>
            /// Level index of the card, from 0. In adventures, the index of the player's castle level is added to this
            /// value, so the record may contain a negative number.
            /// </summary>
            public int LevelIndex;
        }
    }

    public sealed partial class BotPosData : ContentEntity
    {
        [Required] public ConsistencyEnumE Consistency;
        [Share] public float Weight;

        public enum ConsistencyEnumE
        {
            None = 0,
            best = 1,
            good = 2,
            normal = 3,
            bad = 4,
        }
    }
}
