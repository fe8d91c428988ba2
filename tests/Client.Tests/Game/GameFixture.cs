using System.Globalization;
using Kesh.Client.App.Scenes;
using Kesh.Client.App.Startup;
using Kesh.Client.App.Unwatched;
using Kesh.Client.Battle.Match;
using Kesh.Client.DevTools;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Tests.Game.Online;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Quests;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.App;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Runtime;
using Kesh.Server;
using Kesh.Server.Accounts;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Runs the whole game without a window: the real client, the real server and the connection between them. Time is
/// simulated. It runs faster than real time, but stands still while the game waits for an answer.
/// </summary>
/// <remarks>See the README of this folder.</remarks>
public abstract class GameFixture : IDisposable
{
    /// <summary>Popups that may greet the player at home. <see cref="CloseGreeting"/> closes only these.</summary>
    private static readonly ScreenType[] Greetings =
    [
        ScreenType.DailyBonus, ScreenType.NewLeague, ScreenType.NewChestPopup, ScreenType.PopupPVEUnlocked,
        ScreenType.PopupOffer, ScreenType.PopupChainOffer, ScreenType.PopupVideoOffer,
        ScreenType.PopupLike,
    ];

    /// <summary>Frames per second for all tests, from the environment; null if each test uses its own.</summary>
    internal static readonly int? AskedFramesPerSecond =
        Environment.GetEnvironmentVariable("KESH_FPS") is { } asked ? int.Parse(asked, CultureInfo.InvariantCulture) : null;

    /// <summary>Buttons with which a player leaves a window, in the order in which they try them.</summary>
    private static readonly ButtonRole[] WaysOut =
        [ButtonRole.Exit, ButtonRole.Close, ButtonRole.Cancel, ButtonRole.Ok, ButtonRole.Continue, ButtonRole.Overlay];

    /// <summary>
    /// Time from the beginning of the simulated clock to the first Monday noon of a season. There is then enough time
    /// for events, which end with the season.
    /// </summary>
    private static readonly Lazy<TimeSpan> TimeToSeason = new(static () =>
    {
        var (now, seasons) = (new SimulatedClock().GetUtcNow().UtcDateTime, ServerContent.Load(ContentFolder, "en").SeasonSettings);
        var start = seasons.GetNextSeasonStart(new[] { now.AddDays(-1), seasons.FirstSeasonTimeStart.AddSeconds(-1) }.Max());

        // The clock begins on a Monday at noon.
        return TimeSpan.FromDays(7 * Math.Ceiling((start - now) / TimeSpan.FromDays(7)));
    });

    private readonly List<string> _log = [];
    private readonly IDisposable _sink;
    private SteppedGame? _game;
    private string _content = ContentFolder;

    protected GameFixture()
    {
        _sink = Runtime.Log.AddSink((level, line) =>
        {
            lock (_log)
            {
                _log.Add(line);
                if (level == LogLevel.Error)
                {
                    Errors.Add(line);
                }
            }
        });
        Clock.Advance(TimeToSeason.Value.TotalSeconds);
        StartServer();
    }

    /// <summary>Errors in the log so far. Many tests check at their end that there are none.</summary>
    protected List<string> Errors { get; } = [];

    /// <summary>Folder with the player's files. They are kept when the game ends and starts again.</summary>
    protected string Folder { get; } = Directory.CreateTempSubdirectory("kesh-test").FullName;

    protected static string ContentFolder => CompleteContent.Folder;

    /// <summary>
    /// Folder with a copy of the content that the test may change. The copy is made when it is needed for the first
    /// time. Servers and games that start afterwards use it.
    /// </summary>
    protected string OwnContent
    {
        get
        {
            if (_content == ContentFolder)
            {
                _content = Path.Combine(Folder, "own-content");
                ChangedContent.Write(_content);
            }

            return _content;
        }
    }

    protected SimulatedClock Clock { get; } = new();

    /// <summary>
    /// Simulated frames per second, unless KESH_FPS gives another number. Tests that only click can use fewer frames,
    /// which makes them faster.
    /// </summary>
    protected virtual int FramesPerSecond => 60;

    /// <summary>Simulated length of a frame, in seconds.</summary>
    protected float FrameSeconds => 1f / (AskedFramesPerSecond ?? FramesPerSecond);

    /// <summary>
    /// Whether the next game starts in a wide window, as on a desktop. Otherwise the window has the shape of a phone.
    /// </summary>
    protected bool IsWide { get; set; }

    /// <summary>Machine on which the next game starts. Each has a folder of its own for its files.</summary>
    protected string Machine { get; set; } = "";

    protected bool IsRunning => _game != null;

    protected SteppedGame Game => _game ?? throw new InvalidOperationException("Call StartGame first.");

    protected FrameLoop Loop => Stage.Loop;

    protected Stage Stage => Game.Stage;

    protected ProjectInstaller Project => Game.Project;

    protected EmbeddedServer? Server { get; private set; }

    protected UserInfo User => Get<UserInfo>();

    /// <summary>A copy of all lines that were logged so far.</summary>
    protected string[] Log
    {
        get
        {
            lock (_log)
            {
                return [.. _log];
            }
        }
    }

    /// <summary>Returns a service of the game.</summary>
    protected T Get<T>()
        where T : notnull => Project.Level.Get<T>();

    /// <summary>Returns a service that belongs to the current scene, such as home.</summary>
    protected T GetInScene<T>()
        where T : notnull => Stage.Root.GetInChildren<SceneLevel>()!.Level!.Get<T>();

    protected void StartServer()
    {
        Server = new EmbeddedServer(ChangeServer(new ServerOptions
        {
            ContentFolder = _content, DataFile = Path.Combine(Folder, "server.db"), Clock = Clock, LoneSearchTime = TimeSpan.Zero,
            AnswerTime = TimeSpan.FromMinutes(2),
        }));
        _game?.IsServerGone = false;
    }

    /// <summary>
    /// Changes a template, such as "en/quests.amf", and restarts the server. Tests also use this before the game
    /// starts, if the authors' content may not have what they need.
    /// </summary>
    protected void ChangeContent(string template, Action<Amf> edit)
    {
        KillServer();
        ChangedContent.Change(OwnContent, template, edit);
        StartServer();
    }

    protected void KillServer()
    {
        Server?.Dispose();
        Server = null;
        _game?.IsServerGone = true;
    }

    /// <summary>Creates the game, but doesn't run its first frame yet.</summary>
    protected void StartGame(string language = "English")
    {
        // Hides a debug line that changes all the time.
        Tweaks.Instance.DisableDebugInfo = true;
        _game = new SteppedGame(
            ChangeGame(new GameOptions
            {
                ContentFolder = _content, DataFolder = Directory.CreateDirectory(Path.Combine(Folder, Machine)).FullName, IsDev = true,
                FindAuthUrl = () => Server is { } server
                    ? Task.FromResult(server.AuthUrl)
                    : Task.FromException<string>(new IOException("There is no server")),
            }),
            Clock, new Stage(new FrameLoop(), IsWide ? 1600 : 750, IsWide ? 900 : 1334) { SystemLanguage = language }, FrameSeconds)
        {
            CountTold = () => Server?.CountSent(Get<SessionManager>().Session?.Uid ?? 0) ?? 0,
        };
    }

    /// <summary>
    /// Starts the game and waits until the home screen is on top. Windows that greet the player are skipped or closed.
    /// </summary>
    protected void StartAtHome()
    {
        Tweaks.Instance.SkipPopupsOnStart = true;
        StartGame();
        WaitFor(ScreenType.Home);
    }

    /// <summary>Closes the game and starts it on another machine.</summary>
    protected void PlayAt(string machine)
    {
        EndGame();
        Machine = machine;
        StartAtHome();
    }

    /// <summary>Ends the game as if the player had closed its window.</summary>
    protected void EndGame()
    {
        _game?.Dispose();
        _game = null;
    }

    protected virtual GameOptions ChangeGame(GameOptions options) => options;

    protected virtual ServerOptions ChangeServer(ServerOptions options) => options;

    protected void Step(int frames = 1)
    {
        for (; frames > 0; frames--)
        {
            Game.Step();
        }
    }

    /// <summary>Runs frames until a number of simulated seconds has passed.</summary>
    protected void StepSeconds(float seconds) => StepTimed((int)MathF.Ceiling(seconds / FrameSeconds));

    /// <summary>Runs a number of frames. Those in which the game's time stands still don't count.</summary>
    protected void StepTimed(int frames)
    {
        while (frames > 0)
        {
            frames -= Game.Step() ? 1 : 0;
        }
    }

    /// <param name="condition">Checked before every frame.</param>
    /// <param name="what">Describes what the test waits for, in the error message.</param>
    protected void Until(Func<bool> condition, string what)
    {
        try
        {
            Game.Until(condition, what);
        }
        catch (TimeoutException error)
        {
            Assert.Fail($"{error.Message}. Last lines:\n{string.Join('\n', Log.TakeLast(20))}");
        }
    }

    /// <summary>
    /// Waits until the screen is open and on top of all others. For the home screen, windows that greet the player are
    /// closed.
    /// </summary>
    protected Window WaitFor(ScreenType screen)
    {
        Until(() => screen == ScreenType.Home ? PutGreetingsAway() : Project.AppContext.TopScreen.Value == screen && screen.IsOpened(), $"the screen {screen}");
        return Window.GetWindow(screen)!;
    }

    /// <summary>
    /// Clicks in the middle of the button, as a player would. Waits for the screen first. Fails if the button is
    /// hidden.
    /// </summary>
    protected void Press(ScreenType screen, ButtonRole role)
    {
        var button = WaitFor(screen).GetButton(role) ?? throw new ArgumentException($"{screen} has no button {role}");

        // When a window opens, its buttons with prices ignore clicks for half a second.
        StepSeconds(0.6f);
        Assert.True(button.Button.Node.IsActive, $"{screen} hides its button {role}");
        Click(button, role);
    }

    /// <summary>
    /// Confirms the popup about a lost server, and then pauses for a little more than a second. After a video, the game
    /// may ignore taps in the same place until the player has paused for a second.
    /// </summary>
    protected void TryAgain()
    {
        Press(ScreenType.PopupNetworkError, ButtonRole.Ok);
        StepSeconds(1.1f);
    }

    /// <summary>Returns the time until a minute after the next season has begun.</summary>
    protected TimeSpan GetTimeToNextSeason() =>
        User.Storage.SeasonSettings.GetNextSeasonStart(Clock.GetUtcNow().UtcDateTime) - Clock.GetUtcNow().UtcDateTime + TimeSpan.FromMinutes(1);

    /// <summary>Returns a phrase in a language that the game may not be using.</summary>
    protected static string GetPhrase(string code, string language) => ServerContent.Load(ContentFolder, language).GetPhrase(code);

    /// <summary>Returns the texts of a node and of all active nodes inside it.</summary>
    protected static List<Label> FindLabels(Node place)
    {
        var labels = new List<Label>();
        place.GetAllInChildren(labels);
        return labels;
    }

    /// <summary>Clicks on the first item of a container.</summary>
    protected void PressItem(ScreenType screen, ContainerRole role)
    {
        var window = WaitFor(screen);
        Until(() => window.GetContainer(role)!.Instances.Exists(static item => item.IsActive), $"{role}");
        StepSeconds(0.8f);
        Click(window.GetContainer(role)!.Instances[0].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
    }

    protected void Click(ButtonReference button, ButtonRole role) => Click(button.Button.Node, $"the click on {role}");

    protected void Click(Node node, string what = "the click")
    {
        var click = new ScriptedHand(Stage).Click(node);
        Until(() => click.IsCompleted, what);
        Step(2);
    }

    protected void OpenSettings()
    {
        Press(ScreenType.Home, ButtonRole.Menu);
        Press(ScreenType.Home, ButtonRole.Settings);
        WaitFor(ScreenType.Settings);
    }

    /// <summary>Clicks on a language in the open window with all of them.</summary>
    /// <param name="code">The language's code, such as "en".</param>
    protected void ChooseLanguage(string code)
    {
        var title = User.Storage.Languages.Values.Single(language => language.Language == code).Title;
        var row = WaitFor(ScreenType.LanguageSelection).GetContainer(ContainerRole.Items)!.Instances
            .Select(static item => item.Get<ReferenceView>()!).First(item => item.GetText(TextRole.ButtonText)!.Value == title);
        StepSeconds(0.5f);
        Click(row.GetButton(ButtonRole.Select)!, ButtonRole.Select);
    }

    protected void Strike(Key key)
    {
        var strike = new ScriptedHand(Stage).Strike(key);
        Until(() => strike.IsCompleted, $"{key}");
        Step(2);
    }

    /// <summary>Returns all buttons that a player can press now.</summary>
    protected List<Button> FindUsableButtons()
    {
        var buttons = new List<Button>();
        Stage.Root.GetAllInChildren(buttons);
        return buttons.FindAll(button => button.IsUsable && IsOnTop(button));
    }

    /// <summary>Returns a button that closes the top window or continues from it; null if there is none.</summary>
    protected Button? FindWayOut()
    {
        var references = Window.GetWindow(Project.AppContext.TopScreen.Value)?.Refs.Buttons ?? [];
        return WaysOut.Select(role => references.FirstOrDefault(button => button.Role == role)?.Button)
            .FirstOrDefault(button => button is { IsUsable: true } && IsOnTop(button));
    }

    private bool IsOnTop(Button button) =>
        Stage.Pointers.Top(ScriptedHand.PlaceOf(button.Node)) is { } top && top.GetInParents<Button>() == button;

    /// <summary>Runs developer commands, one after the other. Returns whether all have succeeded.</summary>
    protected bool RunCommands(params string[] commands)
    {
        var running = CommandLine.Run(commands);
        Until(() => running.IsCompleted, string.Join("; ", commands));
        return running.Result;
    }

    /// <summary>
    /// Runs frames until the game has received all answers and everything else that the server has sent.
    /// </summary>
    protected void HearAll()
    {
        do
        {
            Step();
        }
        while (Game.IsAnswerDue);
    }

    /// <summary>
    /// Lets a long time pass at once. First receives all messages that are on their way, because each contains the
    /// server's time, which would be outdated afterwards.
    /// </summary>
    protected void Pass(TimeSpan time)
    {
        HearAll();
        Clock.Advance((float)time.TotalSeconds);
    }

    /// <summary>
    /// Describes the player's money, rating, battle pass points and castle, and how many of each card they have, so
    /// that a test can compare two moments.
    /// </summary>
    protected string Everything() => string.Join(
        ", ",
        User.Money.OrderBy(money => money.Key).Select(money => $"{money.Key}: {money.Value.Value}")
            .Concat(User.AvailCards.OrderBy(card => card.CardId).Select(card => $"card {card.CardId}: {card.Count}"))
            .Append($"rating: {User.Rating.Value}, points: {User.BattlePassScores.Value}, castle: {User.CastleLevel.Value} {User.CastleExperience.Value}"));

    protected int CountCards() => User.AvailCards.Sum(static card => card.Count);

    /// <summary>Gives the player enough cards to unlock the adventure, and some more.</summary>
    protected void GiveCards()
    {
        var missing = User.Storage.Cards.Values.Where(card => card.ShowInDeck && User.AvailCards.All(owned => owned.Card != card));
        foreach (var card in missing.Take(int.Max(8, User.Storage.AdventureSettings.MinDeckSize)).ToList())
        {
            User.AvailCards.Add(new CardInfo(card));
        }
    }

    /// <summary>
    /// Lets the player begin duels with this number of cards in the hand, no others beside it, and no mobs on the
    /// field.
    /// </summary>
    protected void PrepareHand(int cards)
    {
        User.Storage.GameSettings.BattleShopLimit = cards;
        foreach (var league in User.Storage.Leagues.Values)
        {
            (league.Rounds[0].StartSummons, league.SpecialCellsOptions.SpawnCount) = (cards, 0);
        }
    }

    /// <summary>Lets each letter contain 200 gold and 30 gems, and nothing else.</summary>
    protected void PutMoneyIntoLetters() => ChangeContent("en/mailing.amf", static letters =>
    {
        foreach (var letter in letters.Content.Values)
        {
            var gifts = letter["bonusLog"] = Amf.NewArray();
            gifts.Add(new Amf { ["choice"] = "money", ["money"] = 200, ["moneyType"] = (int)MoneyId.Gold });
            gifts.Add(new Amf { ["choice"] = "money", ["money"] = 30, ["moneyType"] = (int)MoneyId.Gems });
        }
    });

    /// <summary>Lets players swap this number of cards in each chest that allows swaps.</summary>
    protected void AllowSwaps(int count)
    {
        var leagues = ServerContent.Load(ContentFolder, "en").Leagues.Keys;
        ChangeContent("en/lootboxes.amf", chests =>
        {
            foreach (var chest in chests.Content.Values.Where(static chest => chest.ContainsKey("numberReplacements")))
            {
                foreach (var league in leagues)
                {
                    chest["numberReplacements"][$"{league}"] = count;
                }
            }
        });
    }

    /// <summary>
    /// Plays a duel against a bot, from home and back, and wins every round. Needs
    /// <see cref="GameOptions.IsUnwatched"/>.
    /// </summary>
    protected void WinDuel()
    {
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        WinRounds();
    }

    /// <summary>
    /// Wins all rounds of the running battle against bots and returns home. Needs
    /// <see cref="GameOptions.IsUnwatched"/>.
    /// </summary>
    protected void WinRounds() =>
        Until(
            () =>
            {
                if (Project.AppContext.AppPhase.Value == AppPhase.Battle && Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation)
                {
                    // Rounds are won one by one, because quests count them too.
                    Step(2);
                    Streams.Raise(DebugEvent.WindRound);
                }

                return Project.AppContext.AppPhase.Value == AppPhase.Base;
            },
            "the way home");

    /// <summary>Wins duels until the player can take the reward of a daily errand. Returns their number.</summary>
    protected int CompleteErrand()
    {
        for (var duels = 1; ; duels++)
        {
            WinDuel();
            WaitFor(ScreenType.Home);
            HearAll();
            if (User.GetQuests(QuestInfo.QuestTypeE.Daily).Exists(static quest => quest.Status == QuestInfo.QuestStatus.Complete))
            {
                return duels;
            }

            Assert.True(duels < 30, "No errand asks for victories");
        }
    }

    /// <summary>Waits for the rewards window and touches it until it closes.</summary>
    protected void LookAtRewards()
    {
        WaitFor(ScreenType.Reward);
        Until(
            () =>
            {
                if (ScreenType.Reward.IsOpened())
                {
                    StepSeconds(1f);
                    Window.GetWindow(ScreenType.Reward)?.GetButton(ButtonRole.Overlay)!.Button.Click();
                }

                return !ScreenType.Reward.IsOpened();
            },
            "the end of the rewards");
        Until(() => Project.AppContext.TopScreen.Value != ScreenType.Reward, "what lies below");
    }

    /// <summary>Looks at the rewards if their window opens within a second.</summary>
    protected void LookAtRewardsIfAny()
    {
        StepSeconds(1f);
        if (ScreenType.Reward.IsOpened())
        {
            LookAtRewards();
        }
    }

    /// <summary>
    /// Closes a window that greets the player at home. Returns true when the home screen is on top and no popup is
    /// waiting to be shown.
    /// </summary>
    protected bool PutGreetingsAway()
    {
        var top = Project.AppContext.TopScreen.Value;
        if (top == ScreenType.Home && ScreenType.Home.IsOpened())
        {
            return !Get<ScreenQueueController>().IsActive;
        }

        CloseGreeting();
        return false;
    }

    /// <summary>Closes the top window if it is one that greets the player at home.</summary>
    protected void CloseGreeting()
    {
        var top = Project.AppContext.TopScreen.Value;
        if (ScreenType.Home.IsOpened() && Greetings.Contains(top))
        {
            top.Close();
        }
    }

    public virtual void Dispose()
    {
        EndGame();
        KillServer();
        _sink.Dispose();
        BuildConfig.FlavourType = FlavourType.Store;
        (Tweaks.Instance.SkipPopupsOnStart, Tweaks.Instance.AutoPlay, Tweaks.Instance.InfinitePreparation) = (false, false, false);
        Directory.Delete(Folder, recursive: true);
        GC.SuppressFinalize(this);
    }
}
