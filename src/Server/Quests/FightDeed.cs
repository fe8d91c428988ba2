/*
 * Translates a battle report into quest progress. Advance first drops targets that ask for another
 * type of battle, then adds what Count finds for the target's kind. Count reads lists that are
 * taken out of the report once, when the deed is created, and small filters pick kills, losses and
 * castle hits from the same damage list. The deed stores no progress of its own, so one instance
 * can be applied to many targets.
 */
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Server.Quests;

/// <summary>A finished battle, as the game reports it.</summary>
internal sealed class FightDeed(Amf fight, Player player, Storage storage) : IDeed
{
    private readonly bool _isWon = (FightResultType)fight.GetInt("battleResult") == FightResultType.Victory;
    private readonly List<Amf> _rounds = ListOf(fight, "roundInfo");
    /// <summary>
    /// Only units marked as the player's own stay, so the counts of used, buffed and taken cards
    /// leave out the others.
    /// </summary>
    private readonly List<Amf> _squad = ListOf(fight, "lastSquad").FindAll(unit => unit.GetBool("self"));
    private readonly List<Amf> _damage = ListOf(fight, "squadDamage");

    public int Advance(TargetQuests target, int value)
    {
        if (!IsOfType(Targets.FightTypeOf(target)))
        {
            // The value stays even for a winning streak, so losing a battle of another type
            // doesn't break it.
            return value;
        }

        // Any result but a victory ends a streak, which is why Count can return 1 for it
        // unchecked. The sum is made in long and capped: 2,147,483,000 + 1,000 gives 2,147,483,647
        // instead of wrapping. Negative counts become 0.
        return target.TargetTypesType == TargetTypesE.FIGHTCHAINWIN && !_isWon
            ? 0
            : (int)Math.Min(int.MaxValue, value + Math.Max(0L, Count(target)));
    }

    /// <summary>
    /// A list missing from the report becomes empty, so whatever is counted from it is 0.
    /// </summary>
    private static List<Amf> ListOf(Amf fight, string key) => fight.ContainsKey(key) ? fight[key].ToList() : [];

    /// <summary>
    /// Types are compared by name, so the enum members must be spelled exactly as in the report.
    /// </summary>
    private bool IsOfType(FightTypesE type) =>
        type is FightTypesE.None or FightTypesE.any || type.ToString() == fight.GetString("type");

    /// <summary>
    /// Returns how much the battle counts for the target. The numbers come from the game, so they may be wrong or too
    /// large.
    /// </summary>
    private long Count(TargetQuests target) => (target.TargetTypesType, target.Data) switch
    {
        (TargetTypesE.FIGHTSTART, _) => 1,
        (TargetTypesE.FIGHTWIN, StructFightWin win) => _isWon && HasRounds(win) ? 1 : 0,
        (TargetTypesE.FIGHTCHAINWIN, _) => 1,
        (TargetTypesE.FIGHTWINWITHCARDID, StructHaveCardInFight cards) => _isWon && HasCards(cards) ? 1 : 0,
        (TargetTypesE.FIGHTWINROUNDS, _) => fight.GetInt("winRoundCount"),
        (TargetTypesE.FIGHTCARDBUFF, _) => _squad.Count(unit => unit.GetInt("buffCount") > 0),
        (TargetTypesE.FIGHTUSECARDFORROUND, StructCardPerRound cards) =>
            _squad.CountBy(unit => unit.GetInt("summonRoundIndex")).Count(round => round.Value >= cards.Count),
        (TargetTypesE.TAKECARD, StructTakeCard take) =>
            _squad.Count(unit => Targets.Fits(take.CardId, null, CardOf(unit, "unitId"))),
        (TargetTypesE.STUNNEDENEMY, _) => fight.GetInt("stunnedBuffCount"),
        (TargetTypesE.SLOWEDENEMY, _) => fight.GetInt("slowedBuffCount"),
        (TargetTypesE.HEALUNITVALUE, _) => ListOf(fight, "heals").Sum(heal => (long)heal.IntValue()),
        (TargetTypesE.HEALUNITCNT, _) => ListOf(fight, "heals").Count,
        (TargetTypesE.KILLMELEEATTACK, _) => Kills().Count(kill => kill.GetBool("isMelee")),
        (TargetTypesE.KILLRANGEDATTACK, _) => Kills().Count(kill => !kill.GetBool("isMelee")),
        (TargetTypesE.KILLENEMYCARD, _) => Kills().Count(),
        (TargetTypesE.DESTROYBARRIER, _) => Kills().Count(kill => CardOf(kill, "killedUnitId")?.CardType == CardType.Device),
        (TargetTypesE.LOSTCARDS, _) => Losses().Count(),
        (TargetTypesE.FLAWLESSROUND, _) => CountFlawlessRounds(),
        (TargetTypesE.BREAKLINES, StructInteger lines) =>
            CastleHits().DistinctBy(hit => hit.GetInt("col")).Count() >= lines.ObjectId ? 1 : 0,
        (TargetTypesE.ENEMYDAMAGE, StructCardLevel dealt) =>
            SumDamage(_damage.Where(hit => !hit.GetBool("damagedCastle") && !hit.GetBool("dead")), dealt),
        (TargetTypesE.CASTLEDAMAGE, StructCardLevel dealt) => SumDamage(CastleHits(), dealt),
        (TargetTypesE.ADVENTURECOMPLETEFIGHTS, _) =>
            _isWon && IsOfType(FightTypesE.adventure) && fight.GetInt("fightNumber") >= storage.AdventureSettings.MaxMatches ? 1 : 0,
        (TargetTypesE.ADVENTUREMODIFIERS, StructAdventureModifier asked) => _isWon && HasModifier(asked) ? 1 : 0,
        (TargetTypesE.CASTLEDESTROYED, _) => _rounds.Count(round => IsOwn(round) && round.GetInt("enemyLeftCastleHp") <= 0),
        _ => 0,
    };

    private IEnumerable<Amf> Kills() => _damage.Where(hit => hit.ContainsKey("killedUnitId"));

    private IEnumerable<Amf> Losses() => _damage.Where(hit => hit.GetBool("dead"));

    private IEnumerable<Amf> CastleHits() => _damage.Where(hit => hit.GetBool("damagedCastle"));

    private bool IsOwn(Amf round) => round.GetInt("winner") == player.Uid;

    /// <summary>
    /// Counts the rounds that the player won without losing a unit. Damage to the player's castle isn't considered,
    /// because the game doesn't report it.
    /// </summary>
    private int CountFlawlessRounds()
    {
        // Matches losses to rounds by position, so roundIndex has to count from 0 in the order of
        // roundInfo. With three won rounds and losses in 0 and 2, the result is 1.
        var lost = Losses().Select(hit => hit.GetInt("roundIndex")).ToHashSet();
        return _rounds.Where((round, index) => IsOwn(round) && !lost.Contains(index)).Count();
    }

    private bool HasModifier(StructAdventureModifier asked) =>
        fight.ContainsKey("modifiers") && fight["modifiers"] is var held && held.ContainsKey($"{asked.ObjectId?.Id}")
        && held.GetInt($"{asked.ObjectId?.Id}") >= asked.Rank;

    private bool HasRounds(StructFightWin win)
    {
        // Lost rounds are derived: 2 won of 3 played means 1 lost. Both numbers must match exactly
        // unless the target leaves them empty.
        var won = fight.GetInt("winRoundCount");
        return IsNumber(win.WinRounds, won) && IsNumber(win.LoseRounds, fight.GetInt("roundsCount") - won);

        static bool IsNumber(string asked, int number) => asked.Length == 0 || asked == $"{number}";
    }

    /// <summary>
    /// Looks at the player's deck when the deed is counted, not at the reported units. A quantity
    /// of 0 still needs one card.
    /// </summary>
    private bool HasCards(StructHaveCardInFight cards) => player.GetDeck().Count(id =>
        Targets.Fits(cards.CardId, cards.CardRarity, storage.Cards.GetValueOrDefault(id))) >= Math.Max(1, cards.Quantity);

    /// <summary>
    /// Each hit adds its damage less what was taken, so 50 and 20 add 30. A single hit may lower
    /// the sum; only the total is kept from going below 0, in Advance.
    /// </summary>
    private long SumDamage(IEnumerable<Amf> hits, StructCardLevel dealt) => hits
        .Where(hit => Targets.Fits(dealt.CardId, dealt.Rarity, CardOf(hit, "unitId")))
        .Sum(hit => (long)hit.GetInt("damage") - hit.GetInt("taken"));

    /// <summary>
    /// Returns null for an id without a card, so such a kill doesn't count as a destroyed barrier.
    /// </summary>
    private Cards? CardOf(Amf entry, string key) => storage.Cards.GetValueOrDefault(entry.GetInt(key));
}
