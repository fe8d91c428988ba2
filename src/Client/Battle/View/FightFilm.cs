using System.Numerics;
using Kesh.Client.Foundation.Pools;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Engine.Tree;
using Kesh.Engine.Video;
using Kesh.Simulation;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;

namespace Kesh.Client.Battle.View;

/// <summary>
/// A film in a card's window: a prepared fight that is repeated on its own field and without sound. It starts when all
/// the pictures that it needs are loaded.
/// </summary>
public sealed class FightFilm(
    FilmConf film, FilmFrame frame, Storage storage, BattleSettings settings, CardShows shows, Func<FightContent> content) : Component, IUpdated
{
    /// <summary>
    /// Size of the units. They are smaller than in a battle, so that they don't hide each other's faces.
    /// </summary>
    private const float FigureScale = 0.56f;

    private Task _pictures = Task.CompletedTask;
    private FightInput _input = null!;
    private FightView? _view;
    private FightSim? _fight;
    private float _seconds;

    private BattlegroundSkin Skin => new(storage.GameSettings.BattlegroundSkin);

    public void Update()
    {
        if (_view == null)
        {
            if (!_pictures.IsCompleted)
            {
                return;
            }

            _view = Build();
            Node.GetInParents<VideoPlayer>()?.Begin();
        }

        _seconds += Stage.Loop.Clock.Delta;
        if (_fight == null || _seconds >= film.To)
        {
            BeginFight(_view);
        }

        _fight!.RunTo(_seconds);
        _view.Place(_input.Speed.GetShare(_seconds));
    }

    protected override void Awake()
    {
        var art = Stage.Art;
        _pictures = Task.WhenAll(art.Load("units"), art.Load("battle"), art.Load("battle-ground"), art.Load(Skin.Folder));
    }

    private FightView Build()
    {
        _input = FightFilms.CreateFight(film, content(), settings.GetFightModeInfo(FightMode.Duel));
        var ground = new Node("Battleground", Node).Add(new BattlegroundView { FigureScale = FigureScale });
        ground.Construct(battleCamera: null, settings, FightMode.Duel, Skin);
        var middle = ground.GetNormalViewPosition(
            new LogicPoint(ground.Geometry.SlotWidth * frame.Column, ground.Geometry.GetLogicPosition(ground.Geometry.Rows / 2, 0).Y));
        Node.LocalPosition = new Vector2(-middle.X, -frame.Height);
        var pool = new Node("Units", Node).Add(new SharedPool());
        var services = new UnitViewServices
        {
            Battleground = ground, Pool = pool, Templates = new BattleTemplates(Stage), Shows = shows,
            HpInCell = storage.GameSettings.HpInCell, IsSilent = true,
        };
        pool.Init(instance => instance.Get<UnitView>()?.Construct(services));
        return new Node("Fight", Node).Add(new FightView { Services = services, Settings = settings });
    }

    /// <summary>Starts the fight, or starts it again with the same views.</summary>
    private void BeginFight(FightView view)
    {
        _fight?.Finish();
        _fight?.ReleaseViews();
        view.Forget();
        _fight = new FightSim(_input, view);
        _seconds = film.From;
        view.IsUnseen = true;
        _fight.RunTo(_seconds);
        view.IsUnseen = false;
    }
}
