/*
 * Flattens a battle's statistics into named fields, and converts those fields to JSON and back for
 * storage on the device. The public constructor gets its fields from Describe, while FromCache
 * rebuilds them from JSON; both end in the private constructor. Because resultId is one of the
 * stored fields, a restored command repeats the id of the first attempt, which lets the server
 * recognise the result.
 */
using System.Text.Json.Nodes;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Net.Commands;
using Kesh.Simulation.Units;

namespace Kesh.Client.User.Commands;

/// <summary>
/// Reports the result of a battle. The command is stored on the device until the server has answered it.
/// </summary>
public sealed class FightFinishCommand : GameCommandWithWaitingWindow, ICachedCommand
{
    /// <summary>
    /// Key under which CachedCommands finds FromCache. It is a fixed text and not the name of this
    /// type, so it must stay the same even if the class moves; otherwise results already stored
    /// couldn't be restored.
    /// </summary>
    public const string Identity = "Modules.ServerConnection.Commands.FightFinishCommand";

    /// <summary>
    /// The same field has one name in the command and another in storage. ToCache and FromCache
    /// translate it in opposite directions, so change them together.
    /// </summary>
    private const string AdOnTheWire = "adVideoAvailable";
    private const string AdInTheCache = "isAdAvailable";

    /// <param name="self">The player on this device.</param>
    /// <param name="participants">All participants, in any order.</param>
    public FightFinishCommand(
        FightStatistics fight, FightParticipant self, IReadOnlyList<FightParticipant> participants)
        : this(Describe(fight, self, participants))
    {
    }

    private FightFinishCommand(Amf fields)
        : base("fightFinish", fields)
    {
    }

    public string ClassIdentity => Identity;

    public override bool IsFightResult => true;

    public static FightFinishCommand FromCache(JsonObject json)
    {
        var fields = Amf.NewArray();
        foreach (var (key, value) in json)
        {
            // These two keys may occur in stored JSON but aren't fields of the command, so they
            // must not reach the server.
            if (key is not ("Rc" or "StartSendingTime"))
            {
                fields[key == AdInTheCache ? AdOnTheWire : key] = AmfJson.FromJson(value);
            }
        }

        return new FightFinishCommand(fields);
    }

    public JsonObject ToCache()
    {
        var json = new JsonObject();
        foreach (var (key, value) in Fields.Content)
        {
            json[key == AdOnTheWire ? AdInTheCache : key] = AmfJson.ToJson(value);
        }

        return json;
    }

    /// <summary>
    /// The host is the Blue participant with the lowest CoopOrder: of orders 1 and 0, it is the one
    /// with 0. At least one participant must be Blue, or building the fields throws.
    /// </summary>
    private static Amf Describe(
        FightStatistics fight, FightParticipant self, IReadOnlyList<FightParticipant> participants)
    {
        var opponent = OpponentOf(fight, self, participants);
        return new Amf
        {
            ["type"] = fight.FightMode switch
            {
                FightMode.Coop => "coop",
                FightMode.Adventure => "adventure",
                _ => "duel",
            },
            ["fightNumber"] = fight.FightNumber,
            ["isWinner"] = fight.BattleResult == FightResultType.Victory ? 1 : 0,
            ["battleResult"] = (int)fight.BattleResult,
            ["hostUid"] = participants.Where(static p => p.Team == Team.Blue).MinBy(static p => p.CoopOrder)!.PlayerId,
            ["opponentUid"] = opponent.Uid,
            ["opponentRating"] = opponent.Rating,
            ["opponentRatingMax"] = opponent.RatingMax,
            ["botId"] = opponent.BotId,
            ["opponentLeave"] = opponent.Left ? 1 : 0,
            ["roundsCount"] = fight.Rounds.Count,
            ["winRoundCount"] = fight.WinRoundsCount,
            ["battleTotalDuration"] = fight.BattleTotalDuration,
            ["stunnedBuffCount"] = fight.StunnedBuffCount,
            ["slowedBuffCount"] = fight.SlowedBuffCount,
            ["roundInfo"] = List(fight.Rounds.Select(round => round.ToAmf())),
            ["lastSquad"] = List(fight.LastPlayerSquad.Select(unit => unit.ToAmf())),
            ["squadDamage"] = List(fight.DamagesInfo.Select(damage => damage.ToAmf())),
            ["heals"] = Amf.Parse(fight.Heals),
            ["modifiers"] = Amf.Parse(fight.Modifiers),
            ["minFps"] = fight.MinFps,
            ["averageFps"] = fight.AverageFps,
            ["isEscaper"] = fight.IsEscaper ? 1 : 0,
            [AdOnTheWire] = Amf.Parse(fight.IsAdAvailable),

            // The server ignores a result that it has already received. The id makes each result different, even if two
            // battles have the same values.
            ["resultId"] = Guid.NewGuid().ToString("N"),
        };
    }

    /// <summary>
    /// Returns either a player's id or a bot's id and sets the other to 0, so that the server can
    /// tell them apart.
    /// </summary>
    private static (int Uid, int Rating, int RatingMax, int BotId, bool Left) OpponentOf(
        FightStatistics fight, FightParticipant self, IReadOnlyList<FightParticipant> participants)
    {
        // Throws if the other team has nobody in that seat. Co-op results always report that the
        // opponent hasn't left.
        if (fight.FightMode == FightMode.Coop)
        {
            // In a co-op battle, the opponent is the participant in the same seat on the other team.
            var other = participants.First(p => p.Team != self.Team && p.CoopOrder == self.CoopOrder);
            return other.IsBot
                ? (0, other.Rating, other.RatingMax, other.ReplaceBotId, false)
                : (other.PlayerId, other.Rating, other.RatingMax, 0, false);
        }

        // An adventure opponent counts as a bot even if IsBotFight is false. With OpponentId 42,
        // an adventure gives Uid 0 and BotId 42, and a duel against a person gives Uid 42 and
        // BotId 0.
        var isBot = fight.IsBotFight || fight.FightMode == FightMode.Adventure;
        return (
            isBot ? 0 : fight.OpponentId, fight.OpponentRating, fight.OpponentRatingMax, isBot ? fight.OpponentId : 0,
            fight.OpponentLeave);
    }

    /// <summary>
    /// Runs the lazy query here, so that Amf.Parse receives a finished list.
    /// </summary>
    private static Amf List(IEnumerable<Amf> items) => Amf.Parse(items.ToList());
}
