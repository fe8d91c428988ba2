/*
 * Runs an endless demonstration of automatic battles on a field of its own. Awake sets up the
 * field and starts Play, which loads content, builds the views and sounds, and then loops over
 * matches. PlayRound and Update work together through Fight and _seconds: PlayRound publishes a
 * fight, Update advances it frame by frame, and PlayRound waits for its end, withdraws it and
 * shows the result. FightView reports castle hits back through an event, which moves the health
 * bars and plays a sound. Cancelling _gone ends the waits and silences the sounds.
 */
using System.Diagnostics;
using System.Numerics;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Ui.Sounds;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Simulation;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.View;

/// <summary>
/// The show of <c>./play fight</c>: random squads fight round after round and match after match, with the same views as
/// in the game.
/// </summary>
public sealed class FightShow : Component, IUpdated
{
    /// <summary>
    /// Both castles start a round with this value. It is also the bars' maximum and the divisor for
    /// the castles' damage, so these uses have to agree.
    /// </summary>
    private const int CastleHp = 1400;
    /// <summary>
    /// A round gives exactly one win, so a match lasts from three to five rounds.
    /// </summary>
    private const int WinRounds = 3;

    /// <summary>Distance from a castle's foot up to its health bar, in world units.</summary>
    private const float BarHeight = 0.12f;

    /// <summary>
    /// Limit for _seconds, after which a round ends even if the fight isn't over. The castles'
    /// health then decides it.
    /// </summary>
    private const float LongestRound = 40f;

    /// <summary>Time after which loading pauses until the next frame, in milliseconds.</summary>
    private const int LoadingMilliseconds = 8;

    /// <summary>
    /// Decks, cards, cells and the fights' seeds all come from this one generator, so an additional
    /// or reordered draw changes everything that follows for the same seed.
    /// </summary>
    private readonly FightRandom _random;
    private readonly int _firstSquad;
    private readonly string[] _cards;
    /// <summary>
    /// Filled on a background thread by ReadContent. Nothing else may read it before Play has
    /// awaited that task.
    /// </summary>
    private readonly Storage _storage = new();
    private readonly CancellationTokenSource _gone = new();
    /// <summary>
    /// Blue at index 0, red at index 1. The squads grow during a match, and fights get copies of
    /// the lists, so fallen units are back in the next round.
    /// </summary>
    private readonly List<PlacedUnit>[] _squads = [[], []];
    private FightContent _content = null!;
    private FightView _view = null!;
    private BattlegroundView _ground = null!;
    private BattleSoundController _sounds = null!;
    private BattleSettings _settings = null!;
    private CardShows _shows = null!;
    private HpBar[] _castleBars = [];
    private FightSpeed _speed = new();
    /// <summary>
    /// Time that the current fight has run, in seconds. PlayRound resets it and Update adds to it.
    /// </summary>
    private float _seconds;
    /// <summary>
    /// Shared by both sides and not reset between matches, so that no two summoned units have the
    /// same id.
    /// </summary>
    private int _lastUnitId;

    /// <param name="seed">The same seed shows the same matches.</param>
    /// <param name="firstSquad">Number of units on each side in the first round of a match.</param>
    /// <param name="cards">
    /// Names of the cards that the nearer side uses. If the list is empty, that side gets random cards.
    /// </param>
    public FightShow(int seed, int firstSquad = 6, params string[] cards) =>
        (_random, _firstSquad, _cards) = (new FightRandom(seed), firstSquad, cards);

    private static string ContentFolder => Path.Combine(System.AppContext.BaseDirectory, "content");

    /// <summary>The current fight; null between rounds.</summary>
    public FightSim? Fight { get; private set; }

    /// <summary>Input of the most recent fight; null before the first one.</summary>
    public FightInput? Input { get; private set; }

    /// <summary>Number of rounds that have started, in all matches.</summary>
    public int Rounds { get; private set; }

    /// <summary>
    /// Number of matches that have started. Zero also tells Update that the view and the castles'
    /// bars may not exist yet.
    /// </summary>
    public int Matches { get; private set; }

    /// <param name="seed">If it is null, each call shows other matches.</param>
    public static void Show(Stage stage, int? seed, params string[] cards) =>
        new Node("Fight show", stage.Root).Add(new FightShow(seed ?? Environment.TickCount, cards: cards));

    /// <summary>Checks the names of cards. Returns an error message, or null if all of these cards exist.</summary>
    public static string? FindProblem(IReadOnlyCollection<string> cards)
    {
        var storage = new Storage();
        storage.UseFolder(ContentFolder);
        var known = storage.Cards.Values.Select(card => card.TechnicalName).Order().ToList();
        // FirstOrDefault gives null if every name is known or the collection is empty. Otherwise
        // the message names the first unknown card.
        return cards.FirstOrDefault(name => !known.Contains(name)) is { } unknown
            ? $"There is no card \"{unknown}\", only {string.Join(", ", known)}"
            : null;
    }

    public void Update()
    {
        if (Matches == 0)
        {
            return;
        }

        if (Fight is { } fight)
        {
            _seconds += Stage.Loop.Clock.Delta;
            // RunTo takes the time since the fight's start, not the time since the last frame,
            // hence the running sum.
            fight.RunTo(_seconds);
        }

        // A running fight is shown between its last two logic frames. Without one, a share of 1
        // shows the units at their final places, while the view keeps being updated for effects
        // and fading units.
        _view.Place(Fight is { IsOver: false } ? _speed.GetShare(_seconds) : 1f);
        PlaceCastleBars();
    }

    protected override void Awake()
    {
        // The cards are read in the background, because the field is shown first.
        var content = Task.Run(ReadContent);
        // Loaded here and not in the background, because the battleground needs the settings a few
        // lines below.
        var facts = DB.Load(DB.PackedFolder);
        (_settings, _shows) = (facts.GetFirst<BattleSettings>(), facts.GetFirst<CardShows>());
        var camera = new Node("Camera", Node).Add(new Camera());
        _ground = new Node("Battleground", Node).Add(new BattlegroundView());
        _ground.Construct(camera, _settings, FightMode.Duel, new BattlegroundSkin("field-hearth"));
        _ground.ResetAnimator();
        Play(content).Forget("#app# The show of fights");
    }

    /// <summary>
    /// This is the ordinary way out of the endless loop in Play. It also runs the clean-up that
    /// StartSounds registered.
    /// </summary>
    protected override void OnDestroy() => _gone.Cancel();

    private void BuildView()
    {
        var rules = _storage.GameSettings;
        _speed = new FightSpeed
        {
            BoostTimer = rules.BattleBoostTimer, BoostFactor = rules.BattleBoostFactor,
            FinalBoostTimer = rules.BattleFinalBoostTimer, FinalBoostFactor = rules.BattleFinalBoostFactor,
        };
        var pool = new Node("Units", Node).Add(new SharedPool());
        var services = new UnitViewServices
        {
            Battleground = _ground, Pool = pool, Templates = new BattleTemplates(Stage), Shows = _shows, HpInCell = rules.HpInCell,
        };
        // The services contain the pool, so the pool gets this callback after both exist. Bullets
        // and effects have no UnitView and are skipped.
        pool.Init(instance => instance.Get<UnitView>()?.Construct(services));
        _view = new Node("Fight", Node).Add(new FightView { Services = services, Settings = _settings });
        // The order matters: index 0 is the bottom castle, index 1 the top one, as PlaceCastleBars
        // and ShowCastleHp expect.
        _castleBars = [AddCastleBar("battle/hp-own"), AddCastleBar("battle/hp-foe")];
        _view.CastleHit += OnCastleHit;
    }

    /// <summary>Creates the views over several frames, so that the intro runs smoothly.</summary>
    private async Task PrepareViews()
    {
        var spent = Stopwatch.StartNew();
        // Prepare is lazy: each step of this loop creates the next template, so pausing here
        // really postpones the remaining work.
        foreach (var _ in _view.Prepare(_content, _storage.Cards.Values))
        {
            // Checked after a template is done, so at least one is made per frame, and a slow one
            // can exceed the limit.
            if (spent.ElapsedMilliseconds >= LoadingMilliseconds)
            {
                await Stage.Loop.Waits.NextFrame(_gone.Token);
                spent.Restart();
            }
        }
    }

    private void StartSounds()
    {
        var sounds = new SoundAssets(Stage.Audio);
        var assets = new GameAssets(Stage, "");
        sounds.AddTo(assets);
        ResourceManagerExt.Source = assets;
        var settings = SoundAssets.ReadSettings(null);
        var system = new SoundSystem(Stage, new SceneManager(Stage));
        _sounds = new BattleSoundController(settings);
        _sounds.Initialize();
        var chains = Streams.Subscribe<SoundActionChainConfig?, object?>(SoundEvent.ExecuteChain, system.Execute);
        var stops = Streams.Subscribe<SoundActionChainConfig?, object?>(SoundEvent.StopChain, system.Stop);
        // The subscriptions are made outside this component and would outlive it, so they end when
        // _gone is cancelled.
        _gone.Token.Register(() =>
        {
            chains.Dispose();
            stops.Dispose();
            _sounds.Dispose();
            system.StopAll(immediately: true);
        });
        foreach (var folder in (ReadOnlySpan<string>)["battle", "voices", "ui"])
        {
            sounds.Prepare(folder);
        }

        system.BackgroundTo(settings.BattleMusic?.Asset);
    }

    private void ReadContent()
    {
        _storage.UseFolder(ContentFolder);
        _content = FightContentReader.Read(_storage, CurrentFightContent.ReadAnimationLengths(), Log.Error);
    }

    private async Task Play(Task content)
    {
        // Started first but awaited last, so that the field can appear before the units' pictures
        // are loaded.
        var units = Stage.Art.Load("units");
        await Task.WhenAll(Stage.Art.Load("field-hearth"), Stage.Art.Load("battle"), Stage.Art.Load("battle-ground"));
        _ground.BeginBattle(skip: false);
        // Runs alongside the loading. The first round waits for whichever takes longer, not for
        // the sum of both.
        var intro = Stage.Loop.Waits.Seconds(1.2f, _gone.Token);
        await Stage.Loop.Waits.NextFrame(_gone.Token);
        StartSounds();
        // Passes on an exception from reading the content. Cancelling ends this wait, but not the
        // reading itself.
        await content.WaitAsync(_gone.Token);
        BuildView();
        await PrepareViews();
        await Task.WhenAll(units, intro);
        while (true)
        {
            _squads[0].Clear();
            _squads[1].Clear();
            // Blue draws before red. With chosen cards blue draws nothing, so red's deck for the
            // same seed differs from that of a show without them.
            var (blueDeck, redDeck) = (_cards.Length > 0 ? GetChosen() : DrawDeck(), DrawDeck());
            var wins = new int[2];
            Matches++;
            for (var round = 0; wins.Max() < WinRounds; round++)
            {
                Summon(_squads[0], blueDeck, round);
                Summon(_squads[1], redDeck, round);
                await PlayRound(round, wins);
            }
        }
    }

    private async Task PlayRound(int round, int[] wins)
    {
        var waits = Stage.Loop.Waits;
        Input = new FightInput
        {
            Content = _content, Field = _ground.Geometry, Seed = _random.Next(1, int.MaxValue), RoundIndex = round,
            Blue = [.. _squads[0]], Red = [.. _squads[1]], BlueCastleHp = CastleHp, RedCastleHp = CastleHp, Speed = _speed,
            Abort = new AbortRules(WaitForDamageTimer: 8f, NoUnitsTimer: 1.5f),
        };
        var fight = new FightSim(Input, _view);
        _sounds.PlayByKey("round-start", _ground);
        foreach (var unit in fight.Units)
        {
            (unit.View as UnitView)?.PlayOnce("appear");
        }

        await waits.Seconds(1.1f, _gone.Token);
        // Has to precede the assignment of Fight, or Update could run the new fight straight to
        // the time of the previous round.
        _seconds = 0f;
        Fight = fight;
        Rounds++;
        _sounds.SetFightMusic(isFight: true, _ground);
        await waits.Until(() => fight.IsOver || fight.AbortReason != null || _seconds > LongestRound, _gone.Token);
        // If both castles have equal health, for example after an abort without a hit, the round
        // goes to red.
        var blueWins = fight.RedCastleHp < fight.BlueCastleHp;
        // From here on Update no longer advances the fight, and ShowCastleHp ignores further hits.
        Fight = null;
        fight.Finish();
        _sounds.SetFightMusic(isFight: false, _ground);
        _view.ShowEnd(blueWins ? Team.Blue : Team.Red);
        _ground.ShowRoundResult(topFalls: blueWins, bottomFalls: !blueWins);
        _sounds.PlayByKey("castle-fall", blueWins ? _ground.NexusTop : _ground.NexusBottom);
        // Play's loop reads the same array, so the third win also ends the match there.
        var isMatchOver = ++wins[blueWins ? 0 : 1] == WinRounds;
        if (isMatchOver)
        {
            _sounds.PlayByKey(blueWins ? "victory" : "defeat", _ground);
        }
        else
        {
            Streams.Raise<object>(blueWins ? BattleSoundEvent.RoundWin : BattleSoundEvent.RoundDefeat, _ground);
        }

        await waits.Seconds(isMatchOver ? 4.5f : 2.2f, _gone.Token);
        _view.ShowLeaving();
        await waits.Seconds(FightView.LeavingSeconds, _gone.Token);
        // Comes after the wait, because units whose views were released earlier would vanish
        // instead of fading.
        fight.ReleaseViews();
        _ground.ResetNexuses();
        Array.ForEach(_castleBars, static bar => bar.SetHp(CastleHp));
        await waits.Seconds(0.6f, _gone.Token);
    }

    private Cards[] GetChosen()
    {
        var byName = _storage.Cards.Values.ToDictionary(card => card.TechnicalName);
        // Repeated names stay in the deck and make that card likelier: with A, A, B, two of three
        // draws give A. An unknown name throws, which FindProblem can tell beforehand.
        return [.. _cards.Select(name => byName[name])];
    }

    private Cards[] DrawDeck()
    {
        var cards = _storage.Cards.Values.Where(card => card.ShowInDeck).ToList();
        // TakeOne removes what it returns, so the eight cards differ. At least eight cards must
        // have ShowInDeck.
        return [.. Enumerable.Range(0, 8).Select(_ => TakeOne(cards))];
    }

    /// <summary>
    /// Adds random units of the deck to a squad. Each gets a random free cell, if possible in a row that its card
    /// prefers.
    /// </summary>
    private void Summon(List<PlacedUnit> squad, Cards[] deck, int round)
    {
        // With the default of 6, a squad grows to 6, 10, 14 and 18 units. In a fifth round two of
        // the four find a cell, as there are 20.
        for (var count = round == 0 ? _firstSquad : 4; count > 0; count--)
        {
            var card = deck[_random.Next(deck.Length)];
            // Numbers the cells of four rows with five columns: 13 becomes Coords(2, 3). Cells
            // that the squad already occupies are left out.
            var free = Enumerable.Range(0, 20).Select(i => new Coords(i / 5, i % 5)).Where(cell => squad.All(unit => unit.Coords != cell)).ToList();
            // Takes the first of the card's lines whose row has a free cell; a line with the value
            // 1 means row 3. The result is -1 if there is none, and then any free cell will do.
            var row = card.Lines.Select(line => 4 - (int)line.Line).FirstOrDefault(row => free.Exists(cell => cell.Row == row), -1);
            if (free.Count > 0)
            {
                var cells = row < 0 ? free : free.FindAll(cell => cell.Row == row);
                squad.Add(new PlacedUnit(++_lastUnitId, card.Id, TakeOne(cells)) { OwnerId = 1000, SummonRoundIndex = round });
            }
        }
    }

    /// <summary>
    /// Removes a random element and returns it. The list must not be empty, and callers pass lists
    /// of their own, because it is changed.
    /// </summary>
    private T TakeOne<T>(List<T> from)
    {
        var index = _random.Next(from.Count);
        var taken = from[index];
        from.RemoveAt(index);
        return taken;
    }

    /// <summary>Puts the bars on the castles' walls, whose places depend on the window's shape.</summary>
    private void PlaceCastleBars()
    {
        _castleBars[0].Node.LocalPosition = _ground.NexusBottom.Node.LocalPosition + new Vector2(0f, BarHeight);
        _castleBars[1].Node.LocalPosition = _ground.NexusTop.Node.LocalPosition + new Vector2(0f, BarHeight);
    }

    private HpBar AddCastleBar(string fill)
    {
        // The order is below the 1000 of FightView's damage numbers in the same layer, so that the
        // numbers stay readable in front of the bars.
        var bar = new Node("Castle's bar", Node).Add(new HpBar
        {
            Back = Stage.Art.Find("battle/hp-back"), Fill = Stage.Art.Find(fill), Width = 260f, Height = 20f,
            Layer = SortingLayer.Effects, Order = 900,
        });
        bar.SetMaxHp(CastleHp);
        return bar;
    }

    private void OnCastleHit(bool isTop)
    {
        ShowCastleHp(isTop);
        _sounds.PlayByKey("castle-hit", isTop ? _ground.NexusTop : _ground.NexusBottom);
    }

    private void ShowCastleHp(bool isTop)
    {
        if (Fight is { } fight)
        {
            // The last hit can exceed the remaining health, so a castle at -30 is shown with 0.
            var hp = int.Max(0, isTop ? fight.RedCastleHp : fight.BlueCastleHp);
            _castleBars[isTop ? 1 : 0].SetHp(hp);
            // The cast avoids integer division: 350 of 1400 gives 0.25, not 0.
            _ground.HitCastle(isTop, (float)hp / CastleHp);
        }
    }
}
