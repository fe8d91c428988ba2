using Kesh.Client.Battle.Match.Bots;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Shop;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Chance;
using Kesh.Server.Month;
using Kesh.Simulation;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Modes;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Benchmarks.Balance;

/// <summary>
/// Plays whole matches between bots by the game's rules, but without a server or mobs. In each round, Blue places its
/// cards first, then Red, and then the squads fight.
/// </summary>
internal sealed class BotDuel(Storage storage, FightContent content) : IFightEvents
{
    private static readonly FieldGeometry Field = new(8, 5);

    private readonly Dictionary<int, int>[] _damagedCols = [[], []];

    /// <summary>Number of units that Blue has lost in the current round.</summary>
    private int _blueLosses;

    /// <summary>All rounds of all matches so far, from Blue's point of view.</summary>
    public List<Round> Rounds { get; } = [];

    /// <summary>
    /// Total length of the fights in all matches so far, in seconds, including the animations that the game shows
    /// before and after each fight.
    /// </summary>
    public double Seconds { get; private set; }

    /// <summary>Number of cards that Blue has placed in all matches so far.</summary>
    public int Cards { get; private set; }

    /// <summary>Plays a match. Returns how many lives each side has left.</summary>
    /// <param name="blue">The side that the rules treat as the player. Red is treated as the opponent.</param>
    /// <param name="blueLives">Number of lives with which Blue starts.</param>
    /// <param name="random">Chooses the seeds of the fights.</param>
    public (int Blue, int Red) Run(FightRules rules, BotPlayer blue, BotPlayer red, int blueLives, FightRandom random) =>
        Run(rules, [blue], [red], blueLives, random);

    /// <summary>Plays a match between two teams. The partners of a team share a castle and a squad.</summary>
    public (int Blue, int Red) Run(FightRules rules, BotPlayer[] blue, BotPlayer[] red, int blueLives, FightRandom random)
    {
        Side[] sides = [new(storage, blue), new(storage, red)];
        var lives = new[] { blueLives, rules.FullOpponentLives };
        var last = WinnerType.Nobody;
        for (var round = 0; round < rules.MaxRoundsCount && lives.Min() > 0; round++)
        {
            for (var side = 0; side < 2; side++)
            {
                // If a bot has won the previous round, it may prefer the columns in which it damaged the other castle.
                // If not, it may prefer those in which its own castle was damaged.
                var won = last == (side == 0 ? WinnerType.Blue : WinnerType.Red);
                var cards = sides[side].Place(content, rules, round, side == 1, won, GetDamagedCols(won ? side : 1 - side, (Team)side));
                Cards += side == 0 ? cards : 0;
            }

            _blueLosses = 0;
            last = Fight(rules, sides, round, random);
            Rounds.Add(new Round(last == WinnerType.Blue, _blueLosses));
            for (var side = 0; side < 2; side++)
            {
                var result = LogicUtils.ToBattleResultType(last, (Team)side);
                lives[side] -= result == FightResultType.Victory ? 0 : 1;
                sides[side].Reward(rules.GetFinishRoundSummons(result, round, isOpponent: side == 1));
            }
        }

        return (lives[0], lives[1]);
    }

    void IFightEvents.UnitDamaged(in BattleUnitDamageInfo info)
    {
        if (info is { Receiver: null, Attacker: { Team: not Team.Mob } attacker })
        {
            var cols = _damagedCols[(int)attacker.Team];
            cols[info.LogicCol] = cols.GetValueOrDefault(info.LogicCol) + info.TakenDamage;
        }

        _blueLosses += info is { Receiver.Team: Team.Blue, Attacker: not null, HpAfter: <= 0 } ? 1 : 0;
    }

    private Dictionary<int, int> GetDamagedCols(int attackers, Team viewer) =>
        _damagedCols[attackers].ToDictionary(entry => BotPlacement.GetOwnCol(entry.Key, viewer, Field), static entry => entry.Value);

    private WinnerType Fight(FightRules rules, Side[] sides, int round, FightRandom random)
    {
        Array.ForEach(_damagedCols, cols => cols.Clear());
        var speed = rules.Speed;
        int[] full = [sides[0].GetCastleHp(rules, round), sides[1].GetCastleHp(rules, round)];
        var fight = new FightSim(
            new FightInput
            {
                Content = content, Field = Field, Seed = random.Next(int.MaxValue), RoundIndex = round, Speed = speed,
                Abort = rules.Abort, BlueCastleHp = full[0], RedCastleHp = full[1],
                ModifierTalents = [.. rules.GetModifierTalents(content)],
                Blue = [.. sides[0].Squad.Select(unit => unit.ToPlacedUnit())],
                Red = [.. sides[1].Squad.Select(unit => unit.ToPlacedUnit())],
            },
            this);
        var frames = speed.GetFrames(rules.GetFightDuration(round));
        while (fight.Frame < frames && fight.AbortReason == null && fight.Step())
        {
            Seconds += LogicFrames.Length / speed.GetFactor(fight.Frame);
        }

        Seconds += RevealDuration.Get([], isPvp: true) + rules.GetEndRoundPopupDuration(round);

        return LogicUtils.GetWinnerType(Percent(fight.BlueCastleHp, full[0]), Percent(fight.RedCastleHp, full[1]));

        static int Percent(int hp, int full) => (int)MathF.Floor((float)hp / full * 100f);
    }

    private sealed class Side(Storage storage, BotPlayer[] players)
    {
        private readonly Seat[] _seats = Array.ConvertAll(players, player => new Seat(storage, player));
        private int _lastId;

        public List<SquadUnitInfo> Squad { get; } = [];

        public int GetCastleHp(FightRules rules, int round) => rules.GetCastleHp(
            round, isOpponent: false, Array.ConvertAll(players, static player => new BattleSeat(Team.Blue, 0) { CastleLevel = player.CastleLevel }));

        public void Reward(int summons) => Array.ForEach(_seats, seat => seat.Summons += summons);

        /// <summary>
        /// Places the cards of all players on this side. Returns the number of cards that were placed.
        /// </summary>
        public int Place(FightContent content, FightRules rules, int round, bool isOpponent, bool won, Dictionary<int, int> damagedCols)
        {
            var before = Squad.Count;
            foreach (var seat in _seats)
            {
                var character = seat.Player.Character;
                var considers = Random.Shared.NextSingle() < (won ? character.PRoundWin : character.PRoundLoss);
                var left = new BattleSeat(Team.Blue, 0) { Summons = seat.Summons };
                seat.Summons = isOpponent ? rules.GetStartRoundSummons(round, left) : rules.GetPlayerStartRoundSummons(round, left);
                var hand = Enumerable.Range(0, seat.Summons).Select(_ => seat.Shop.GetNextCardUnit()).OfType<CardInfo>();
                foreach (var card in hand.OrderBy(static card => BotPlacement.NeedsCompany(card.Card!)))
                {
                    var field = new SquadField(Field, content, Squad.Select(unit => unit.ToPlacedUnit()));
                    var cell = seat.Player.Placing switch
                    {
                        Placing.FrontRow => FindFreeCells().FirstOrDefault(),
                        Placing.Anywhere => FindFreeCells().ToList() is { Count: > 0 } free ? free.GetRandom() : default,
                        _ => seat.Placement.CalcCoords(card.Card!, field, static _ => false, considers && round > 0 ? damagedCols : null),
                    };
                    if (!cell.HasValue)
                    {
                        break;
                    }

                    Squad.Add(new SquadUnitInfo { UniqId = ++_lastId, CardUnitId = card.CardId, LevelIndex = card.LevelIndex, Coords = cell });
                    seat.Summons--;
                }

                seat.Shop.AllowRepetitions();
            }

            return Squad.Count - before;
        }

        /// <summary>Returns the free cells, those of the front row first, each row from left to right.</summary>
        private IEnumerable<Coords> FindFreeCells() => Enumerable.Range(0, Field.Rows / 2 * Field.Cols)
            .Select(static i => new Coords((Field.Rows / 2) - 1 - (i / Field.Cols), i % Field.Cols))
            .Where(cell => !Squad.Exists(unit => unit.Coords == cell));
    }

    private sealed class Seat(Storage storage, BotPlayer player)
    {
        public BotPlayer Player => player;

        public BotPlacement Placement { get; } = new(player.Character, storage.BotSettings, Field);

        public ShopRoll Shop { get; } = new(storage, player.Deck);

        public int Summons { get; set; }
    }
}
