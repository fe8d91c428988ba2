/*
 * Drives one game step by step and keeps a log of its battles as short lines of text, which tests
 * compare between players. The constructor starts the game and turns log lines and events into
 * entries of that log. Do accepts commands as text; some act at once, while others only set a
 * field that Step or a hook uses later. Step moves the time forward, notices when a battle begins
 * or ends, and then lets the helpers for playing, lying and babbling act in it. Lies and power
 * losses both work through the room client's MayRaise hook, so the later of the two commands
 * replaces the earlier one.
 */
using System.Globalization;
using Kesh.Client.App.Scenes;
using Kesh.Client.App.Unwatched;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Fights;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Server.Rooms;
using Kesh.Simulation.Units;
using Kesh.Testing;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// Runs one player's whole game without a window, beside other games in the same process. Reports what happens in its
/// battles.
/// </summary>
public class SeparateGame : ISeparateGame
{
    /// <summary>Parts of log lines that show that a game continues without the other players.</summary>
    private static readonly string[] Alone = ["Fallback timer", "silent for too long", "left before the battle could begin"];

    private readonly List<string> _told = [];
    private readonly List<IDisposable> _subscriptions = [];
    private readonly SteppedGame _game;
    private readonly Random _random;
    private readonly WatchedRoomClient _rooms;
    /// <summary>
    /// Current time in seconds. The game reads it through the function passed to the constructor,
    /// so its time moves only when Step sets it.
    /// </summary>
    private double _seconds;
    private float _loadSeconds;
    /// <summary>
    /// Plays the battle for an unwatched game. Null at home and in a watched game, where the
    /// derived class plays.
    /// </summary>
    private LatePlayer? _player;
    /// <summary>
    /// A lie that was ordered but hasn't found its liar yet; empty if there is none.
    /// </summary>
    private string _lie = "";
    private Liar? _liar;
    private bool _isHasty;
    private bool _isRival;
    private bool _babbles;
    private Babbler? _babbler;

    public SeparateGame(SeparateGameSetup setup)
        : this(setup, isWatched: false)
    {
    }

    /// <param name="isWatched">
    /// Whether the game opens all windows, as players see them. The derived class then uses them to play the battles.
    /// </param>
    protected SeparateGame(SeparateGameSetup setup, bool isWatched)
    {
        _random = new Random(setup.Seed);
        // Added before the game is created, so that lines logged during its start are recorded
        // too.
        _subscriptions.Add(Log.AddSink((level, line) =>
        {
            // Checked before the level, so an error that contains one of these reasons is reported
            // as "alone", not as "error".
            if (Alone.Any(reason => line.Contains(reason, StringComparison.Ordinal)))
            {
                Tell($"alone: {line}");
            }
            else if (level == LogLevel.Error || line.Contains("isn't believed", StringComparison.Ordinal))
            {
                // Line breaks become spaces, so that one log message stays one entry.
                Tell($"{(level == LogLevel.Error ? "error" : "lie")} {line.ReplaceLineEndings(" ")}");
            }
        }));
        Tweaks.Instance.SkipPopupsOnStart = isWatched;
        _game = new SteppedGame(
            new GameOptions
            {
                ContentFolder = setup.ContentFolder, DataFolder = setup.Folder, Clock = setup.Clock, IsUnwatched = !isWatched,
                FindAuthUrl = () => Task.FromResult(setup.GetAuthUrl()), RoomNetwork = new LineNetwork(setup.Line),
            },
            new Stage(new FrameLoop(), 750, 1334) { SystemLanguage = "English" },
            () => _seconds)
        {
            CountTold = () => setup.CountTold(Uid),
        };
        _rooms = _game.Room;
        // Kept in a variable, because the new loader would otherwise call itself. The delay is
        // read at each load, so "load for" also affects a game that is already running.
        var load = _rooms.SceneLoader!;
        _rooms.SceneLoader = async scene =>
        {
            await Waits.WaitSeconds(_loadSeconds);
            await load(scene);
        };
        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe<List<BattleUnit>>(SyncEvent.BattleUnitsReady, TellFight),
            Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, data =>
            {
                // The event may concern another player; only this player's own round is reported.
                if (data.PlayerId == Uid)
                {
                    Tell($"round {data.RoundIndex}");
                }
            }),
            Streams.Subscribe<PlayerEndRoundData>(NetPlayerEvent.RoundFinished, data => Tell($"end {data.RoundHistory[^1]}")),
            Streams.Subscribe<PlayerBattleFinishData>(
                NetPlayerEvent.BattleFinish, data =>
                {
                    Tell($"result {data.BattleWinnerType} {string.Join(',', data.RoundHistory)}");
                    if (Battle?.Get<IFightResultsManager>() is FightResultsManager results && results.HasOpponentLeft(data))
                    {
                        Tell("notice: won by default");
                    }
                }),
            Streams.Subscribe<string>(
                UiEvent.ShowNotification,
                text => Tell(text == _game.Get<UserInfo>().Storage.GetPhrase("battle_late_card") ? "late card" : $"notice: {text}")),
            Streams.Subscribe<Player>(UiEvent.BotReplace, player => Tell($"bot for {player.PlayerId}")),
            Streams.Subscribe<BattleErrorType>(UiEvent.EnqueueBattleError, error => Tell($"broken {error}")));
    }

    public IReadOnlyList<string> Told => _told;

    public bool IsHome => _game.IsHome && !_game.IsAnswerDue;

    /// <summary>
    /// Offline battles are excluded, even if the room client calls this player the master there.
    /// </summary>
    public bool IsMaster => _rooms is { IsMasterClient: true, OfflineMode: false };

    public bool IsAmongOthers => _rooms is { OfflineMode: false, Players.Count: > 1 };

    protected Stage Stage => _game.Stage;

    /// <summary>The running battle; null at home.</summary>
    protected Level? Battle { get; private set; }

    /// <summary>
    /// 0 while the game is still being created and as long as nobody is logged in.
    /// </summary>
    private int Uid => (int)(_game?.Get<SessionManager>().Session?.Uid ?? 0);

    public virtual void Step(double seconds)
    {
        // Set before the game steps, because the game asks for the time while it does. The loop
        // repeats until the game reports that its step is done.
        _seconds = seconds;
        while (!_game.Step())
        {
        }

        var scenes = _game.Get<SceneManager>();
        var battle = scenes.Active == SceneNames.CoreGameplay ? scenes.Root?.Get<SceneLevel>()?.Level : null;
        // True once when a battle appears and once when it goes away. The helpers hold objects of
        // one battle, so the player is created anew and the babbler is dropped here.
        if (battle != Battle)
        {
            Battle = battle;
            Tell(battle == null ? "at home" : "at the battle");
            _babbler = null;
            _player = battle == null || !_game.Get<GameOptions>().IsUnwatched ? null : new LatePlayer(
                _random, battle.Get<Storage>(), battle.Get<SharedState>(), battle.Get<Teams>(), battle.Get<PlayerManager>(),
                battle.Get<SquadPlacementController>(), battle.Get<SlotManager>())
            {
                IsHasty = _isHasty, IsRival = _isRival,
            };
            // Rivalry is passed to the player of one battle and then ends; returning home leaves a
            // new order intact. Haste, in contrast, stays on for later battles.
            _isRival &= battle == null;
        }

        // The helpers need this player's own entry in the teams, which may not exist yet when the
        // battle appears.
        if (battle?.Get<Teams>().Self != null)
        {
            _player?.Tick();
            // The lie waits until this game leads an online battle. Emptying _lie ensures that one
            // order creates one liar.
            if (_lie.Length > 0 && _rooms is { IsMasterClient: true, OfflineMode: false })
            {
                _liar = new Liar(_lie, battle.Get<Teams>(), battle.Get<SharedState>(), _rooms, Tell);
                _lie = "";
                Tell("at master");
            }

            _liar?.Tick();
            if (_babbles)
            {
                _babbler ??= new Babbler(_random, battle.Get<Teams>(), _rooms);
                _babbler.Tick();
            }
        }
    }

    public virtual void Do(string what)
    {
        switch (what)
        {
            case "duel":
                Streams.Raise(UiEvent.StartEsrvMatchingClick);
                break;
            case "click on Duel!":
                Streams.Raise(UiEvent.FightButtonClick, FightMode.Duel);
                break;
            case "coop":
                Streams.Raise(UiEvent.FightButtonClick, FightMode.Coop);
                break;
            case not null when what.StartsWith("lie: ", StringComparison.Ordinal):
                (_lie, _liar) = (what[5..], null);
                // Without a liar, the comparison of null with false is true and the event is sent.
                // Only a clear false holds it back.
                _rooms.MayRaise = (code, _) => _liar?.MaySay(code) != false;
                break;
            case not null when what.StartsWith("lose power in round ", StringComparison.Ordinal):
                // "lose power in round 1 after 2 hands" has "1" at index 4, "2" next to last and
                // "hands" at the end, so it becomes LosePower("hands", 1, 2).
                var words = what.Split(' ');
                LosePower(words[^1], int.Parse(words[4], CultureInfo.InvariantCulture), int.Parse(words[^2], CultureInfo.InvariantCulture));
                break;
            case not null when what.StartsWith("load for ", StringComparison.Ordinal):
                _loadSeconds = float.Parse(what[9..], CultureInfo.InvariantCulture);
                break;
            case "hurry":
                _isHasty = true;
                break;
            case "compete for a cell":
                _isRival = true;
                break;
            case "babble":
                _babbles = true;
                break;
            case "give up":
                GiveUp();
                break;
            case "leave":
                Streams.Raise(UiEvent.FightModeReturnToBase);
                break;
            default:
                // A mistyped command fails at once instead of letting a test pass without it.
                throw new ArgumentException($"Nobody knows how to {what}");
        }
    }

    public void Dispose()
    {
        GC.SuppressFinalize(this);
        // The subscriptions end first, so that nothing the game does while it shuts down is
        // recorded.
        _subscriptions.ForEach(static subscription => subscription.Dispose());
        _game.Dispose();
    }

    /// <summary>Gives up an online battle. The button in the window about leaving does the same.</summary>
    private void GiveUp()
    {
        // Only a player who isn't the master raises this event; the two below are raised in either
        // case.
        if (!_rooms.IsMasterClient)
        {
            Streams.Raise(UiEvent.SlavePlayerEscape);
        }

        Streams.Raise(NetMasterEvent.OpponentEscape, Uid);
        Streams.Raise(UiEvent.BattleEscape);
    }

    /// <summary>
    /// If this game leads the battle, only some of the players get one of its announcements, and nothing after it.
    /// </summary>
    /// <param name="what">What the master sends to each player: "starts", "hands", "results" or "ends".</param>
    /// <param name="round">Index of the round. The start and the end of the battle belong to the first one.</param>
    /// <param name="count">Number of players who get it.</param>
    private void LosePower(string what, int round, int count)
    {
        // Both variables live as long as the hook. Calling this method again installs a new hook
        // that counts from zero.
        var (sent, isOff) = (0, false);
        _rooms.MayRaise = (_, content) =>
        {
            // Index of the round that the content announces, or null if it isn't the chosen kind,
            // which equals no round. A history with three results belongs to round 2.
            int? said = (what, content) switch
            {
                ("starts", PlayerStartBattleData) or ("ends", PlayerBattleFinishData) => 0,
                ("hands", PlayerStartRoundData data) => data.RoundIndex,
                ("results", PlayerEndRoundData data) => data.RoundHistory.Count - 1,
                _ => null,
            };
            // The count is compared before it goes up. With a count of 1, the first announcement
            // passes and the second turns the power off, and is itself held back. A count of 0
            // already stops the first one.
            if (!isOff && said == round && sent++ == count)
            {
                isOff = true;
                Tell("power is lost");
            }

            return !isOff;
        };
    }

    /// <summary>
    /// A unit with id 900, level 30, row 1 and column 2 becomes "900:30@12". Tests take this text
    /// apart, for example by the id before the colon or by ":30@", so a change of format must be
    /// made there too.
    /// </summary>
    private void TellFight(List<BattleUnit> units) => Tell("fight " + string.Join(
        ' ', units.Select(static unit => $"{unit.UniqId}:{unit.LevelIndex}@{unit.LogicCoords.Row}{unit.LogicCoords.Col}")));

    /// <summary>
    /// Entries keep the order in which things happened. Tests also look at the last one, for
    /// example to notice that power is lost.
    /// </summary>
    protected void Tell(string what) => _told.Add(what);
}
