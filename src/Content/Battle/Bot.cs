namespace Kesh.Content.Battle;

/// <summary>An opponent that the game plays itself.</summary>
[DictionaryTemplate(10, "bots", "Bots", "Боты"), Titled]
public sealed partial class Bot : ContentEntity
{
    [Asset(AssetKind.Picture)] public string Avatar;
    [Asset(AssetKind.Picture)] public string Frame;

    /// <summary>Units that it may place; a round without an entry takes the league's.</summary>
    public List<SummonInfo> RoundRewards;
    [Share] public float EmojiPossibility;
    public float EmojiWaitingTime;

    /// <summary>One is drawn for a battle.</summary>
    [Required] public List<BotDeck> Decks;

    /// <summary>How well it places a unit.</summary>
    [Required] public List<BotPosData> Possibilities;

    /// <summary>How likely it learns from a lost round.</summary>
    [Key("pRoundLoss"), Share] public float PRoundLoss;
    [Key("pRoundWin"), Share] public float PRoundWin;
    [Share] public float SelectMostBuffedCellPossibility;

    /// <summary>In adventures an offset to the player's level.</summary>
    public int CastleLevel;

    [Union("TypeBot"), Required]
    [Variant<DefaultBot>("_default", "Default"), Variant<AdventureBot>("adventure")]
    public ContentEntity? Type;

    public sealed partial class DefaultBot : ContentEntity;

    public sealed partial class AdventureBot : ContentEntity
    {
        [Required] public partial Phrases? Name { get; }

        /// <summary>The lowest league in which it appears.</summary>
        [Required] public partial Leagues? League { get; }
        [Required] public partial AdventureDifficulty? Difficulty { get; }

        /// <summary>0 is the usual number.</summary>
        [AtLeast(0)] public int Lifes;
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

            /// <summary>From 0. In adventures it is added to what the player's castle gives, and may be negative.</summary>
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
