using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Battle.Match.Shop;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Simulation;
using Kesh.Simulation.Field;
using Kesh.Simulation.Modes;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;
using R3;

namespace Kesh.Client.Battle.Match;

/// <summary>
/// One battle, from before its scene is loaded until the next one: room, league, phase, clock and the rules of its mode.
/// What the rules look up stands in <see cref="Rules"/>; here is what also depends on the players.
/// </summary>
public abstract class BattleContext(
    BattleContext.InitConf conf, UserInfo userInfo, Storage storage, Tweaks tweaks, BattleTimeManager timeManager,
    IRoomClient rooms)
{
    private float? _speedFactor;
    private FightRules? _rules;
    private FightSpeed? _speed;
    private Teams? _teams;

    /// <summary>How the clients of this battle reach each other.</summary>
    public IRoomClient Rooms => rooms;

    public EsrvRoomInfo RoomInfo => conf.RoomInfo;

    public FightMode FightMode => RoomInfo.FightMode;

    /// <summary>The whole field, both halves.</summary>
    public FieldGeometry Field => conf.Field;

    public Leagues League => conf.League;

    /// <summary>The step of the tutorial that this fight is; none in any other.</summary>
    public TutorialPhaseConf? Phase => conf.TutorialPhase;

    public bool IsTutorialFight => Phase != null;

    /// <summary>The battle begins without its intro.</summary>
    public bool IsSkipIntro => Phase is { SkipIntro: true };

    /// <summary>The bot that plays the other side of a bot fight.</summary>
    public virtual Bot? BotConfig => conf.Bot;

    /// <summary>The opponents are bots, from the start or since a player left.</summary>
    public bool IsBotFight { get; private set; } = conf.IsBotFight;

    public ReactiveProperty<BattlePhase> BattlePhase { get; } = new(Match.BattlePhase.Unknown);

    /// <summary>Nothing moves on until the master answers.</summary>
    public ReactiveProperty<bool> WaitingForMaster { get; } = new(false);

    /// <summary>Real time: whatever the master said before he was asked then, has been heard.</summary>
    public double MasterHeardUntil { get; set; }

    /// <summary>Seconds.</summary>
    public MovingAverage MasterRoundTripTime { get; } = new(5);

    /// <summary>Seconds.</summary>
    public MovingAverage PhotonRoundTripTime { get; } = new(60);

    /// <summary>Battle clock, ms: when this round's fight started here.</summary>
    public int StartRoundFightTime { get; set; }

    /// <summary>Logic frames that are left out, since the fight started late here.</summary>
    public int DropRoundFrames { get; set; }

    /// <summary>Ids of mobs and of units made in fights run on through the battle: each fight goes on where the last ended.</summary>
    public int LastSpawnedUnitId { get; set; }

    /// <summary>The other side appears at once: the round was decided without a fight.</summary>
    public bool IsInstantStart { get; set; }

    /// <summary>
    /// The battle's own generator. All clients draw the same from it, in the same order: names and decks of bots, and
    /// nothing else.
    /// </summary>
    public FightRandom Rand => field ??= new FightRandom(RoomInfo.Seed);

    public FightRules Rules => _rules ??= FightRules.Create(FightMode, storage, GetRulesConf());

    public FightSpeed Speed => _speed ??= Rules.Speed;

    /// <summary>The local player sees the field as fights calculate it; the other side sees it turned.</summary>
    public bool NormalAutoPositions => _teams?.Self is { Team: Team.Blue };

    /// <summary>For developers, and only where nobody else reckons the same fight.</summary>
    public bool SparesOwnUnits => rooms.OfflineMode && tweaks.SkipDamage.Value;

    /// <summary>Logic frames that the round's fight should have run by now.</summary>
    public int ActualFrame => Speed.GetFrames(FightSeconds);

    /// <summary>How much of the next logic frame has passed as well.</summary>
    public float FrameShare => Speed.GetShare(FightSeconds);

    public bool IsAnyBattleBoosted => FightSeconds > Speed.BoostTimer;

    public bool IsBattleFinalBoosted => FightSeconds > Speed.BoostTimer + Speed.FinalBoostTimer;

    /// <summary>The number of the match within its run, from 1.</summary>
    public virtual int FightNumber => 1;

    public virtual int PlayerLives => Rules.FullPlayerLives;

    protected UserInfo UserInfo => userInfo;

    protected Storage Storage => storage;

    protected Teams Teams => _teams ?? throw new InvalidOperationException("The participants aren't known yet");

    private float FightSeconds => unchecked(timeManager.Timestamp - StartRoundFightTime) / 1000f;

    /// <summary>The scene of the battle stands.</summary>
    public abstract void PreInitMode();

    /// <summary>All participants are known.</summary>
    public virtual void OnBattleReady(Teams teams) => _teams = teams;

    /// <summary>The battle is remembered until the next one, but not all that its scene consisted of.</summary>
    public void OnSceneGone() => _teams = null;

    /// <summary>The result was shown.</summary>
    /// <param name="fightContinue">The player wants to go on with his run.</param>
    /// <param name="data">How the battle ended.</param>
    public abstract void OnBattleFinishEnded(bool fightContinue, PlayerBattleFinishData data);

    /// <summary>What the next match of a run begins with; a battle of its own forgets it.</summary>
    public virtual void SetPlayerLives(int value)
    {
    }

    /// <summary>What the local player brings.</summary>
    public virtual IReadOnlyList<CardInfo> GetUserDeck() => userInfo.Deck.Cards;

    public virtual string GetBattlegroundSkin() => storage.GameSettings.BattlegroundSkin;

    public int GetNextSpawnedUnitId() => ++LastSpawnedUnitId;

    /// <summary>A bot plays on for somebody who left.</summary>
    public void OnActivateBot()
    {
        IsBotFight = true;
        _rules = null;
    }

    public void SendPlayerReady()
    {
        var seat = RoomInfo.FindSeat(userInfo.Id.Value)
            ?? throw new InvalidOperationException("The local player has no seat in the room");
        Streams.Raise(NetGlobalEvent.PlayerReady, PlayerReadyData.Create(
            userInfo, GetUserDeck(), (Team)seat.TeamId, seat.Order, rooms));
    }

    public int GetPlayerCastleHp(int round) =>
        Rules.GetCastleHp(round, isOpponent: false, [.. ((Player?[])[Teams.Self, Teams.Teammate]).OfType<Player>().Select(SeatOf)]);

    public int GetOpponentCastleHp(int round) =>
        Rules.GetCastleHp(round, isOpponent: true, [.. Teams.GetOpponents().OfType<Player>().Select(SeatOf)]);

    /// <summary>The cards that a scripted fight deals to a player; none in any other.</summary>
    public virtual IReadOnlyList<ScriptedCard>? GetPlayerSummonSequence(int round, Player player)
    {
        var grid = new FightModeInfo { Rows = Field.Rows, Cols = Field.Cols };
        return Rules.GetPlayerSummonSequence(round, player.Seat)?.ConvertAll(card => new ScriptedCard(
            card.CardId, card.LevelIndex, card.GetCoords(grid) is { } cell ? new Coords(cell.Row, cell.Col) : default));
    }

    /// <summary>Whether it is a bot's turn.</summary>
    public bool CanBotPerform(Player player) => FightMode != FightMode.Coop || Teams.GetPickedPlayers().Contains(player);

    /// <param name="seat">The bot's.</param>
    /// <param name="bot">What he plays like.</param>
    /// <param name="availableNicks">Names that are left, by bot.</param>
    public string GetBotNick(RoomPlayerInfo seat, Bot bot, Dictionary<int, List<string>> availableNicks) =>
        Rules.GetBotNick(seat.BotNick, bot.Id, availableNicks, Rand);

    /// <summary>Another round begins, or another match in the same battle: its opponent and developers' switches may have changed.</summary>
    public void RenewRules() => (_rules, _speed) = (null, null);

    protected virtual FightRulesConf GetRulesConf()
    {
        // Chosen once, when the battle first needs it.
        _speedFactor ??= rooms.OfflineMode ? tweaks.FightSpeedFactor : 1f;
        return new FightRulesConf
        {
            League = League, Tutorial = Phase, Bot = IsBotFight ? BotConfig : null, SpeedFactor = _speedFactor.Value,
            IsPreparationEndless = tweaks.InfinitePreparation,
            OverrideBoost = rooms.OfflineMode && tweaks.OverrideBattleBoost
                ? (tweaks.OverrideBattleBoostTimer, tweaks.OverrideBattleBoostFactor)
                : null,
            OverrideFinalBoost = rooms.OfflineMode && tweaks.OverrideBattleFinalBoost
                ? (tweaks.OverrideBattleFinalBoostTimer, tweaks.OverrideBattleFinalBoostFactor)
                : null,
        };
    }

    private static BattleSeat SeatOf(Player player) => player.Seat;

    /// <summary>What a battle is made of.</summary>
    public sealed record InitConf(EsrvRoomInfo RoomInfo, Leagues League, FieldGeometry Field)
    {
        public TutorialPhaseConf? TutorialPhase { get; init; }

        public bool IsBotFight { get; init; }

        public Bot? Bot { get; init; }
    }
}
