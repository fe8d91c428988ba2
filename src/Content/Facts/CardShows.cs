namespace Kesh.Content.Facts;

/// <summary>
/// What players see of cards in a fight, beyond the effects that the records themselves name. Authors write the names
/// of records, and the build replaces them by the records' ids.
/// </summary>
public sealed class CardShows : Fact
{
    private static readonly CardShow Plain = new();

    [IdOf<Cards>] public Dictionary<int, CardShow> Cards { get; set; } = [];

    /// <summary>
    /// What talents show. Ground, effects and shaking belong to the moment at which the talent has its effect.
    /// </summary>
    [IdOf<CardTalents>] public Dictionary<int, MomentShow> Talents { get; set; } = [];

    [IdOf<CardBuff>] public Dictionary<int, BuffShow> Buffs { get; set; } = [];

    [IdOf<CardBullets>] public Dictionary<int, BulletShow> Bullets { get; set; } = [];

    /// <summary>Returns what the card shows. Cards that aren't in the file have the default values.</summary>
    public CardShow Of(Cards card) => Cards.GetValueOrDefault(card.Id, Plain);
}

/// <summary>How the blows of a card look.</summary>
public sealed class CardShow
{
    /// <summary>Weight of the card's blows: 1 is normal, and heavier units leap higher.</summary>
    [Above(0)] public float Weight { get; set; } = 1f;

    /// <summary>Effect on a unit that the card hits. If it is empty, the common effect is shown.</summary>
    [Asset(AssetKind.Effect)] public string Hit { get; set; } = "";

    /// <summary>Shown where the unit stands when it strikes or fires.</summary>
    public MomentShow? Blow { get; set; }
}
