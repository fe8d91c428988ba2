namespace Kesh.Content.Facts;

/// <summary>
/// Additional effects that cards, talents, buffs and bullets show in a fight. Authors write the names of records, and
/// the build replaces them by the records' ids.
/// </summary>
public sealed class CardShows : Fact
{
    private static readonly CardShow Plain = new();

    [IdOf<Cards>] public Dictionary<int, CardShow> Cards { get; set; } = [];

    /// <summary>What each talent shows when it takes effect. Flying things start earlier and land then.</summary>
    [IdOf<CardTalents>] public Dictionary<int, MomentShow> Talents { get; set; } = [];

    /// <summary>Shown where an opponent's unit lands that falls onto the field before a fight.</summary>
    public MomentShow? Arrival { get; set; }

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

    /// <summary>
    /// Effect on the unit while it neither walks nor attacks, because no other unit of its side is in its column.
    /// </summary>
    [Asset(AssetKind.Effect)] public string Alone { get; set; } = "";

    /// <summary>Played when the effect <see cref="Alone"/> appears.</summary>
    [Asset(AssetKind.Sound)] public string AloneSound { get; set; } = "";

    /// <summary>Left behind on the ground, again and again, while the unit runs.</summary>
    public GroundShow? RunTrail { get; set; }

    /// <summary>
    /// Shown when the unit runs into an enemy that resists its talent for such blows. The unit bounces off with a
    /// somersault.
    /// </summary>
    public MomentShow? Bounce { get; set; }
}

/// <summary>What a buff shows on the unit that has it.</summary>
public sealed class BuffShow
{
    public MomentShow? Start { get; set; }

    /// <summary>
    /// Shown when the buff does something by itself: it deals damage back to an attacker, which is then the target, or
    /// it revives its unit.
    /// </summary>
    public MomentShow? Reaction { get; set; }

    /// <summary>
    /// Shown when the buff ends by itself during the fight and its unit is alive, but not when another buff removes it.
    /// The target is the enemy that the unit attacks, if there is one.
    /// </summary>
    public MomentShow? End { get; set; }

    /// <summary>
    /// Whether units that the buff moves to another place fly there with a somersault. Otherwise they just appear
    /// there.
    /// </summary>
    public bool Throws { get; set; }

    /// <summary>Shown where a thrown unit lands.</summary>
    public MomentShow? Landing { get; set; }

    /// <summary>Whether the unit doesn't even breathe while it has the buff, as in a block of ice.</summary>
    public bool Freezes { get; set; }

    /// <summary>How far the unit sways to each side while it has the buff, in degrees.</summary>
    [AtLeast(0), AtMost(45)] public float Sway { get; set; }

    /// <summary>Time in which the unit sways to both sides and back to the middle.</summary>
    [Above(0)] public float SwaySeconds { get; set; } = 0.7f;

    /// <summary>
    /// Shown on a unit that loses other buffs because it gets this one. Units that had none to lose don't show it.
    /// </summary>
    public MomentShow? Loss { get; set; }

    /// <summary>
    /// Colour of the unit while it has the buff; empty if it doesn't change. The colour is multiplied with those of the
    /// drawing, so only light tones keep the unit clear.
    /// </summary>
    [Color] public string Tint { get; set; } = "";

    /// <summary>
    /// An area on the ground that moves to the mirrored cell on the other half while the buff lasts. Meanwhile, the
    /// unit is invisible.
    /// </summary>
    public GroundShow? Tunnel { get; set; }
}

/// <summary>How a bullet looks while it flies, and what it leaves on the ground.</summary>
public sealed class BulletShow
{
    /// <summary>Size relative to the drawing.</summary>
    [Above(0)] public float Size { get; set; } = 1f;

    /// <summary>
    /// Whether the drawing is a wave that stands on the ground and is as wide as a cell. Other drawings fly at the
    /// height of a unit's chest and turn in the direction of the flight.
    /// </summary>
    public bool IsWave { get; set; }

    /// <summary>
    /// Time in which the drawing comes from the mouth of the unit that fires it to the bullet's own lane, in seconds.
    /// </summary>
    [AtLeast(0)] public float SpreadSeconds { get; set; }

    /// <summary>Left behind on the ground, again and again.</summary>
    public GroundShow? Trail { get; set; }

    /// <summary>Distance between two parts of the trail, in cells.</summary>
    [Above(0)] public float TrailDistance { get; set; } = 0.5f;

    /// <summary>Marks the place at which the bullet is aimed.</summary>
    public GroundShow? Aim { get; set; }

    /// <summary>Shown where the bullet lands. Bullets that hit a unit on their way don't land.</summary>
    public MomentShow? Landing { get; set; }
}
