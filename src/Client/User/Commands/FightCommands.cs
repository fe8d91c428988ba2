using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Client.User.Commands;

/// <summary>A mob that is on the field at the start of a battle, and its cell.</summary>
/// <param name="SpecialCellId">Id of the content record that defines the mob, a "special cell".</param>
public readonly record struct PlacedMob(int SpecialCellId, int Row, int Col)
{
    internal Amf ToAmf() => new() { ["specialCell"] = SpecialCellId, ["row"] = Row, ["col"] = Col };
}

/// <param name="deckIndex">Index of the deck, from 0. The server counts from 1.</param>
/// <param name="opponent">The opponent. Not used in co-op battles.</param>
/// <param name="mobs">The mobs on the field if this client placed them; otherwise empty.</param>
public sealed class FightStartedCommand(
    int fightNumber, FightMode mode, int deckIndex, FightParticipant? opponent, IEnumerable<PlacedMob> mobs)
    : GameCommandBase("fightStarted", Describe(fightNumber, mode, deckIndex, opponent, mobs))
{
    private static Amf Describe(
        int fightNumber, FightMode mode, int deckIndex, FightParticipant? opponent, IEnumerable<PlacedMob> mobs)
    {
        var single = mode == FightMode.Coop ? null : opponent;
        return new Amf
        {
            ["fightNumber"] = fightNumber,
            ["botId"] = single is { IsBot: true } ? single.ReplaceBotId : 0,
            ["opponentUid"] = single is { IsBot: false } ? single.PlayerId : 0,
            ["opponentRating"] = single?.Rating ?? 0,
            ["opponentRatingMax"] = single?.RatingMax ?? 0,
            ["type"] = single == null ? "coop" : mode == FightMode.Adventure ? "adventure" : "duel",
            ["deckIndex"] = deckIndex + 1,
            ["mobs"] = Amf.Parse(mobs.Select(mob => mob.ToAmf()).ToList()),
        };
    }
}
