using System.Numerics;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Records;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Video;
using Kesh.Simulation;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;

namespace Kesh.Client.Battle.View;

/// <summary>
/// A film in a card's window: a prepared fight that is repeated on its own field and without sound. It starts when all
/// the pictures that it needs are loaded. Then it is built in steps, one in each frame, so that the window opens
/// smoothly.
/// </summary>
public sealed class FightFilm(
    FilmConf film, FilmFrame frame, Storage storage, BattleSettings settings, CardShows shows, Func<FightContent> content) : Component, IUpdated
{
    /// <summary>
    /// Size of the units. They are smaller than in a battle, so that they don't hide each other's faces.
    /// </summary>
    private const float FigureScale = 0.56f;

    /// <summary>Part of the fight that is calculated in each step before the film begins, in seconds.</summary>
    private const float StepSeconds = 1f;

    private Task _pictures = Task.CompletedTask;
    private IEnumerator<Node>? _steps;
    private AlphaGroup _look = null!;
    private FightInput _input = null!;
    private FightView _view = null!;
    private FightSim _fight = null!;
    private float _seconds;
    private bool _isReady;

    private BattlegroundSkin Skin => new(storage.GameSettings.BattlegroundSkin);

    public void Update()
    {
        if (!_isReady)
        {
            if (!_pictures.IsCompleted || (_steps ??= Build().GetEnumerator()).MoveNext())
            {
                return;
            }

            (_isReady, _look.Alpha) = (true, 1f);
            Node.GetInParents<VideoPlayer>()?.Begin();
        }

        _seconds += Stage.Loop.Clock.Delta;
        if (_seconds >= film.To)
        {
            Repeat();
        }

        _fight.RunTo(_seconds);
        _view.Place(_input.Speed.GetShare(_seconds));
    }

    protected override void Awake()
    {
        _look = Node.Add(new AlphaGroup { Alpha = 0f });
        var art = Stage.Art;
        _pictures = Task.WhenAll(art.Load("units"), art.Load("battle"), art.Load("battle-ground"), art.Load(Skin.Folder));
    }

    /// <summary>Builds the field and its units, and runs the fight to the film's start.</summary>
    /// <returns>What each step has built.</returns>
    private IEnumerable<Node> Build()
    {
        // The first film reads the content, which takes longer than anything else here.
        var fightContent = content();
        yield return Node;

        _input = FightFilms.CreateFight(film, fightContent, settings.GetFightModeInfo(FightMode.Duel));
        var ground = new Node("Battleground", Node).Add(new BattlegroundView { FigureScale = FigureScale });
        yield return ground.Node;

        ground.Construct(battleCamera: null, settings, FightMode.Duel, Skin);
        var middle = ground.GetNormalViewPosition(
            new LogicPoint(ground.Geometry.SlotWidth * frame.Column, ground.Geometry.GetLogicPosition(ground.Geometry.Rows / 2, 0).Y));
        Node.LocalPosition = new Vector2(-middle.X, -frame.Height);
        yield return ground.Node;

        var pool = new Node("Units", Node).Add(new SharedPool());
        var services = new UnitViewServices
        {
            Battleground = ground, Pool = pool, Templates = new BattleTemplates(Stage), Shows = shows,
            HpInCell = storage.GameSettings.HpInCell, IsSilent = true,
        };
        pool.Init(instance => instance.Get<UnitView>()?.Construct(services));
        foreach (var unit in _input.Blue.Concat(_input.Red))
        {
            pool.Reserve(services.Templates.Unit(_input.Content.Cards[unit.CardId].Record.Prefab));
            yield return pool.Node;
        }

        _view = new Node("Fight", Node).Add(new FightView { Services = services, Settings = settings });
        _view.Node.GetInChildren<DamageNumbers>()!.Factor = GetNumberFactor(fightContent);
        _fight = new FightSim(_input, _view);
        yield return _view.Node;

        _view.IsUnseen = true;
        for (; _seconds < film.From; _seconds = MathF.Min(_seconds + StepSeconds, film.From))
        {
            _fight.RunTo(_seconds);
            yield return _view.Node;
        }

        _fight.RunTo(_seconds);
        _view.IsUnseen = false;
    }

    /// <summary>
    /// Returns how much stronger the player's card is than at its first level. All cards fight at the levels that the
    /// film gives them, because otherwise some abilities would come too late.
    /// </summary>
    private float GetNumberFactor(FightContent fightContent)
    {
        if (Node.GetInParents<FilmedCard>()?.Card is not { LevelIndex: var level } card || !fightContent.Cards.TryGetValue(card.CardId, out var known))
        {
            return 1f;
        }

        return known.DamageAt(0) > 0 ? (float)known.DamageAt(level) / known.DamageAt(0) : (float)known.HpAt(level) / known.HpAt(0);
    }

    /// <summary>Starts the fight again, with the same views.</summary>
    private void Repeat()
    {
        _fight.Finish();
        _fight.ReleaseViews();
        _view.Forget();
        _fight = new FightSim(_input, _view);
        _seconds = film.From;
        _view.IsUnseen = true;
        _fight.RunTo(_seconds);
        _view.IsUnseen = false;
    }
}
