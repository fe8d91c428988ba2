/*
 * Checks the short fights that serve as films for cards. One test simulates each film's fight
 * without a display and lets a Watcher count the buffs that come from the card. The others play a
 * film in a VideoPlayer on a canvas and look at what the stage draws, how many unit views the
 * film's pool holds and which sounds are requested. The content is loaded once into static fields,
 * while each test gets its own loop, stage and canvas.
 */
using System.Numerics;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Ui.Sounds;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Video;
using Kesh.Runtime;
using Kesh.Simulation;
using Kesh.Simulation.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;

namespace Kesh.Client.Tests.Battle;

public sealed class FilmTests : IDisposable
{
    /// <summary>
    /// Static fields are initialized from top to bottom. Storage must stay above Fights, and Facts
    /// above Settings, because the later ones read the earlier ones.
    /// </summary>
    private static readonly Storage Storage = LoadContent();
    private static readonly DB Facts = DB.Load(DB.PackedFolder);
    private static readonly BattleSettings Settings = Facts.GetFirst<BattleSettings>();
    private static readonly FightContent Fights = FightContentReader.Read(
        Storage, AnimationTable.Parse(File.ReadAllText(AssetFolder.Path("facts", "animations.json"))), static _ => { });

    private readonly FrameLoop _loop = new();
    private readonly Stage _stage;
    private readonly Canvas _canvas;

    public FilmTests()
    {
        _stage = new Stage(_loop, 750, 1334);
        _canvas = UiRect.Create("Canvas", _stage.Root).Node.Add(new Canvas());
    }

    public void Dispose()
    {
        // The stage was built on the loop, so it goes first.
        _stage.Dispose();
        _loop.Dispose();
    }

    /// <summary>
    /// A film shows the card's ability if, during the film, a unit receives or loses a buff that the card gives.
    /// </summary>
    [Fact]
    public void Every_card_for_decks_has_a_film_that_shows_its_ability()
    {
        // Collects all failing cards instead of stopping at the first, so that one run lists
        // everything to correct. Describe simulates a fight again, but only for those cards.
        var silent = Storage.Cards.Values.Where(static card => card.ShowInDeck && !ShowsAbility(card)).Select(static card =>
            $"{card.TechnicalName}: {card.VideoClip}.json shows {Describe(card)}").ToList();
        Assert.True(silent.Count == 0, $"""
            The films of these cards don't show what their talents do. Change "from" and "to" in the films, or the fights, as assets/README.md describes.
            {string.Join('\n', silent)}
            """);
    }

    [Fact]
    public void A_film_is_drawn_below_a_picture_that_covers_it_and_repeating_it_creates_no_new_units()
    {
        var film = ShowShooter();
        Cover(Rgba.White);
        Step(1f);
        var items = _stage.DrawList.Items;
        Assert.True(items.Length > 10);
        // The cover was added after the film, so it must be the last item drawn. Each quad has
        // four vertices, hence the factor 4.
        Assert.Equal(Rgba.White.Premultiply(1f), _stage.DrawList.Vertices[items[^1].FirstQuad * 4].Color);

        // The film first runs for 12 seconds so that its pool fills. The 24 seconds after that
        // must not add a view.
        Step(12f);
        var made = CountViews();
        Step(24f);
        Assert.Equal(made, CountViews());
        Assert.InRange(film.Node.GetInChildren<FightView>()!.Units.Count, 1, made);

        int CountViews() => film.Node.GetInChildren<SharedPool>()!.Node.Children.Count(static node => node.Get<UnitView>() != null);
    }

    /// <summary>A shooter's film has everything that makes sounds in battles: blows, bullets and abilities.</summary>
    [Fact]
    public void A_stopped_film_stands_still_and_films_play_no_battle_sounds()
    {
        var sounds = new List<string>();
        // Every path yields a sound here, so an empty list at the end can't be due to missing
        // sound files.
        ResourceManagerExt.Source = new EverySound();
        using var listening = Streams.Subscribe<SoundActionChainConfig?, object?>(SoundEvent.ExecuteChain, (chain, _) => sounds.Add(chain!.ConfigPath));
        using var controller = new BattleSoundController(SoundAssets.ReadSettings(null));
        controller.Initialize();
        var film = ShowShooter();
        Step(5f);
        var moving = Picture();
        Step(0.1f);
        // Shows that 0.1 seconds are enough to change the picture while the film plays. Only then
        // does an unchanged picture after Stop mean anything.
        Assert.NotEqual(moving, Picture());
        film.Stop();
        var still = Picture();
        Step(1f);
        Assert.Equal(still, Picture());
        Assert.Empty(sounds);
    }

    private static bool ShowsAbility(Cards card)
    {
        if (new FightFilms(Storage, Settings, Facts.GetFirst<CardShows>(), static () => Fights).Find(card.VideoClip) == null)
        {
            return false;
        }

        var film = FilmConf.Read(File.ReadAllText(AssetFolder.Path("films", card.VideoClip + ".json")));
        var watcher = new Watcher(card);
        var fight = new FightSim(FightFilms.CreateFight(film, Fights, Settings.GetFightModeInfo(FightMode.Duel)), watcher);
        fight.RunTo(film.From);
        // Buffs before the film starts don't count. If a film runs from 2 to 6 seconds, a buff at
        // 1.5 is forgotten here and one at 3 is counted.
        watcher.UsedAbilities = 0;
        fight.RunTo(film.To);
        return watcher.UsedAbilities > 0;
    }

    /// <summary>
    /// Returns the part of the fight that the film shows, and the times at which the card uses its ability.
    /// </summary>
    private static string Describe(Cards card)
    {
        var film = FilmConf.Read(File.ReadAllText(AssetFolder.Path("films", card.VideoClip + ".json")));
        var watcher = new Watcher(card);
        var fight = new FightSim(FightFilms.CreateFight(film, Fights, Settings.GetFightModeInfo(FightMode.Duel)), watcher);
        var times = new List<string>();
        // Looks at the counter after each tenth of a second, from 0.1 to 19.9. The iterator stores
        // the count only after the body has compared it, so several buffs within one tenth give a
        // single time, that of the tenth's end.
        for (var (tenth, used) = (1, 0); tenth < 200; tenth++, used = watcher.UsedAbilities)
        {
            fight.RunTo(tenth / 10f);
            if (watcher.UsedAbilities > used)
            {
                times.Add(FormattableString.Invariant($"{tenth / 10f}"));
            }
        }

        var use = times.Count == 0 ? "never works" : $"works at {string.Join(", ", times)} s";
        return FormattableString.Invariant($"{film.From} to {film.To} s, but the talent {use}");
    }

    private static Storage LoadContent()
    {
        var storage = new Storage();
        storage.UseFolder(Path.Combine(System.AppContext.BaseDirectory, "content"));
        return storage;
    }

    private VideoPlayer ShowShooter()
    {
        var player = UiRect.Create("Film", _canvas.Node).Place(Vector2.Zero, new Vector2(540, 300)).Node.Add(new VideoPlayer());
        player.Clip = new FightFilms(Storage, Settings, Facts.GetFirst<CardShows>(), static () => Fights)
            .Find(Storage.Cards.Values.First(static card => card is { ShowInDeck: true, AttackTypeIsBullet: true }).VideoClip);
        player.Play();
        return player;
    }

    private void Cover(Rgba color) => UiRect.Create("Cover", _canvas.Node).Stretch().Node.Add(new Image { Color = color });

    private Vector2[] Picture()
    {
        // Marking the stage as changed and stepping by 0 draws it anew without letting time pass,
        // so taking a picture doesn't move the film on.
        _stage.MarkChanged();
        _loop.Step(0);
        return [.. _stage.DrawList.Vertices.ToArray().Select(static vertex => vertex.Position)];
    }

    private void Step(float seconds)
    {
        // Counts down in frames of a 60th of a second: 0.1 seconds are 6 steps, and a remaining
        // fraction takes a whole step.
        for (var frames = seconds * 60f; frames > 0f; frames--)
        {
            _loop.Step(1.0 / 60.0);
        }
    }

    private sealed class EverySound : IAssetSource
    {
        public T? Load<T>(string path)
            where T : class => (T)(object)new SoundActionChainConfig { ConfigPath = path };
    }

    /// <summary>
    /// Listens only to buffs. Removals count too, because a buff that acts once may be removed
    /// without having been reported as added. A buff that is added and later removed counts twice,
    /// which doesn't matter to callers that ask whether the count has grown.
    /// </summary>
    private sealed class Watcher(Cards card) : IFightEvents
    {
        public int UsedAbilities { get; set; }

        public void BuffAdded(Buff buff) => Note(buff);

        public void BuffRemoved(Buff buff) => Note(buff);

        /// <summary>A copy of a card may use the film of the original.</summary>
        private void Note(Buff buff) => UsedAbilities +=
            buff.Caster?.Card.Record is { } caster && caster.Prefab == card.Prefab && caster.Talents.Ids.SequenceEqual(card.Talents.Ids) ? 1 : 0;
    }
}
