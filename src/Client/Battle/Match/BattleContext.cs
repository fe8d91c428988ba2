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
/// The room, league, phase, clock and <see cref="Rules"/> of a battle. An adventure run has one context for all its
/// battles. The context is created before the battle's scene is loaded, and continues to exist after the scene has
/// ended.
/// </summary>
public abstract class BattleContext(
    BattleContext.InitConf conf, UserInfo userInfo, Storage storage, Tweaks tweaks, BattleTimeManager timeManager,
    IRoomClient rooms)
{
    private float? _speedFactor;
    private FightRules? _rules;
    private FightSpeed? _speed;
    private Teams? _teams;

    /// <summary>Connection to the other clients of this battle.</summary>
    public IRoomClient Rooms => rooms;

    public EsrvRoomInfo RoomInfo => conf.RoomInfo;

    public FightMode FightMode => RoomInfo.FightMode;

    /// <summary>The whole battlefield, with both halves.</summary>
    public FieldGeometry Field => conf.Field;

    public Leagues League => conf.League;

    /// <summary>
    /// Step of the tutorial that this battle belongs to, or the settings of a developer's test fight; null in other
    /// battles.
    /// </summary>
    public TutorialPhaseConf? Phase => conf.TutorialPhase;

    public bool IsTutorialFight => Phase != null;

    /// <summary>
    /// Whether the battle starts without its intro and without the first reveal of the opponents' units.
    /// </summary>
    public bool IsSkipIntro => Phase is { SkipIntro: true };

    /// <summary>Bot whose record contains some of the battle's rules if <see cref="IsBotFight"/> is true.</summary>
    public virtual Bot? BotConfig => conf.Bot;

    /// <summary>
    /// Whether the battle was started offline against bots, or a bot has replaced the opponent in a duel.
    /// </summary>
    public bool IsBotFight { get; private set; } = conf.IsBotFight;

    public ReactiveProperty<BattlePhase> BattlePhase { get; } = new(Match.BattlePhase.Unknown);

    /// <summary>
    /// Whether the master hasn't answered for several seconds. Meanwhile, fights are paused on this machine.
    /// </summary>
    public ReactiveProperty<bool> WaitingForMaster { get; } = new(false);

    /// <summary>
    /// Time at which this game sent the latest ping that the master has answered, in seconds of real time. All messages
    /// that the master had sent by then have arrived.
    /// </summary>
    public double MasterHeardUntil { get; set; }

    /// <summary>Average time until the master answers a ping, in seconds.</summary>
    public MovingAverage MasterRoundTripTime { get; } = new(5);

    /// <summary>Average time until the rooms' server answers, in seconds.</summary>
    public MovingAverage PhotonRoundTripTime { get; } = new(60);

    /// <summary>
    /// Time at which the latest fight started on this machine, in milliseconds of the battle clock; 0 before the first.
    /// </summary>
    public int StartRoundFightTime { get; set; }

    /// <summary>
    /// Number of logic frames by which the fight starts later on this machine, because the opponents' units are
    /// revealed first. These frames count towards the fight's maximum length.
    /// </summary>
    public int DropRoundFrames { get; set; }

    /// <summary>
    /// Highest id so far among the mobs and the units that were created during fights. A fight that is still running
    /// isn't included.
    /// </summary>
    public int LastSpawnedUnitId { get; set; }

    /// <summary>Whether the opponents' units appear at once, because a developer's command decides the round.</summary>
    public bool IsInstantStart { get; set; }

    /// <summary>
    /// The battle's own random generator. All clients must draw the same values in the same order, so it is used only
    /// for choosing bots, their names and their decks.
    /// </summary>
    public FightRandom Rand => field ??= new FightRandom(RoomInfo.Seed);

    public FightRules Rules => _rules ??= FightRules.Create(FightMode, storage, GetRulesConf());

    public FightSpeed Speed => _speed ??= Rules.Speed;

    /// <summary>
    /// Whether the local player plays for Blue. Blue sees the field as fights calculate it; Red sees it turned by 180
    /// degrees.
    /// </summary>
    public bool NormalAutoPositions => _teams?.Self is { Team: Team.Blue };

    /// <summary>
    /// Whether a developer has protected Blue's units from damage. Offline, these are usually the player's units.
    /// Online, this is always false, because the clients would calculate different fights.
    /// </summary>
    public bool SparesOwnUnits => rooms.OfflineMode && tweaks.SkipDamage.Value;

    /// <summary>Number of logic frames that the round's fight should have run by now.</summary>
    public int ActualFrame => Speed.GetFrames(FightSeconds);

    /// <summary>Part of the next logic frame that has already passed, from 0 to 1.</summary>
    public float FrameShare => Speed.GetShare(FightSeconds);

    public bool IsAnyBattleBoosted => FightSeconds > Speed.BoostTimer;

    public bool IsBattleFinalBoosted => FightSeconds > Speed.BoostTimer + Speed.FinalBoostTimer;

    /// <summary>Number of this battle within its adventure run, starting at 1; always 1 in other battles.</summary>
    public virtual int FightNumber => 1;

    public virtual int PlayerLives => Rules.FullPlayerLives;

    protected UserInfo UserInfo => userInfo;

    protected Storage Storage => storage;

    protected Teams Teams => _teams ?? throw new InvalidOperationException("The participants aren't known yet");

    private float FightSeconds => unchecked(timeManager.Timestamp - StartRoundFightTime) / 1000f;

    /// <summary>
    /// Called when the battle's scene has been loaded. Opens the first windows and announces the local player to the
    /// room.
    /// </summary>
    public abstract void PreInitMode();

    /// <summary>Called when all human players are known, before the bots are added.</summary>
    public virtual void OnBattleReady(Teams teams) => _teams = teams;

    /// <summary>
    /// Called when the battle's scene ends. The context continues to exist, but must not keep the scene's objects
    /// alive.
    /// </summary>
    public void OnSceneGone() => _teams = null;

    /// <summary>Leads the player home after the battle or, in an adventure run, into the next battle.</summary>
    /// <param name="fightContinue">
    /// Whether the adventure run may continue with another battle. Other battles ignore it.
    /// </param>
    public abstract void OnBattleFinishEnded(bool fightContinue, PlayerBattleFinishData data);

    /// <summary>
    /// Sets the lives with which the next battle of an adventure run starts. Other battles ignore it.
    /// </summary>
    public virtual void SetPlayerLives(int value)
    {
    }

    /// <summary>Returns the cards that the local player takes into the battle.</summary>
    public virtual IReadOnlyList<CardInfo> GetUserDeck() => userInfo.Deck.Cards;

    public virtual string GetBattlegroundSkin() => storage.GameSettings.BattlegroundSkin;

    public int GetNextSpawnedUnitId() => ++LastSpawnedUnitId;

    /// <summary>Called when a bot replaces the opponent in a duel.</summary>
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

    /// <summary>
    /// Returns the cards that <see cref="Phase"/> specifies for a player in a round; null if they are drawn from the
    /// player's deck.
    /// </summary>
    public virtual IReadOnlyList<ScriptedCard>? GetPlayerSummonSequence(int round, Player player)
    {
        var grid = new FightModeInfo { Rows = Field.Rows, Cols = Field.Cols };
        return Rules.GetPlayerSummonSequence(round, player.Seat)?.ConvertAll(card => new ScriptedCard(
            card.CardId, card.LevelIndex, card.GetCoords(grid) is { } cell ? new Coords(cell.Row, cell.Col) : default));
    }

    /// <summary>
    /// Whether the bot may place cards as soon as a round begins. In co-op battles, it has to wait if its partner has
    /// the first turn.
    /// </summary>
    public bool CanBotPerform(Player player) => FightMode != FightMode.Coop || Teams.GetPickedPlayers().Contains(player);

    /// <param name="availableNicks">Names that are still unused, by bot id. A name that is drawn is removed.</param>
    public string GetBotNick(RoomPlayerInfo seat, Bot bot, Dictionary<int, List<string>> availableNicks) =>
        Rules.GetBotNick(seat.BotNick, bot.Id, availableNicks, Rand);

    /// <summary>
    /// Discards the cached rules, so that they are created again for the current opponent and developers' settings.
    /// </summary>
    public void RenewRules() => (_rules, _speed) = (null, null);

    protected virtual FightRulesConf GetRulesConf()
    {
        // The speed factor is chosen when the battle first needs it, and stays the same even if a developer changes the
        // setting.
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

    /// <summary>Values that a battle's context is created from.</summary>
    public sealed record InitConf(EsrvRoomInfo RoomInfo, Leagues League, FieldGeometry Field)
    {
        public TutorialPhaseConf? TutorialPhase { get; init; }

        public bool IsBotFight { get; init; }

        public Bot? Bot { get; init; }
    }
}
