using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Tests.Battle.Match;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Facts;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Simulation;

namespace Kesh.Client.Tests.Battle;

/// <summary>An empty battlefield without a window, with the game's own cards.</summary>
public sealed class BattleFixture : IDisposable
{
    private readonly FrameLoop _loop = new();
    private readonly Storage _storage = new();

    /// <param name="shows">If it is null, cards show nothing beyond what their records name.</param>
    public BattleFixture(float width = 562, float height = 1000, CardShows? shows = null)
    {
        _storage.UseFolder(Path.Combine(System.AppContext.BaseDirectory, "content"));
        Stage = new Stage(_loop, width, height);
        Camera = new Node("Camera", Stage.Root).Add(new Camera());
        Ground = new Node("Ground", Stage.Root).Add(new BattlegroundView());
        Ground.Construct(Camera, new BattleSettings(), FightMode.Duel, new BattlegroundSkin("field-hearth"));
        Pool = new Node("Pool", Stage.Root).Add(new SharedPool());
        Templates = new BattleTemplates(Stage);
        Services = new UnitViewServices { Battleground = Ground, Pool = Pool, Templates = Templates, Shows = shows ?? new CardShows(), HpInCell = 25 };
        Pool.Init(instance => instance.Get<UnitView>()?.Construct(Services));
        Step();
    }

    public Stage Stage { get; }

    public Camera Camera { get; }

    public BattlegroundView Ground { get; }

    public SharedPool Pool { get; }

    public BattleTemplates Templates { get; }

    public UnitViewServices Services { get; }

    public UnitView CreateUnit(string prefab)
    {
        var view = Pool.Get<UnitView>(Templates.Unit(prefab));
        view.Init(FindCard(prefab) ?? _storage.Cards.Values.First());
        view.ShowFace(UnitView.Face.Back);
        return view;
    }

    /// <summary>
    /// Returns the card with this figure. If authors have removed it, skips the test, because it is about something
    /// that the game no longer has. The pan stands for any fighter.
    /// </summary>
    public Cards Card(string prefab)
    {
        var card = FindCard(prefab) ?? (prefab == "units/pan" ? Fighter : null);
        Assert.SkipWhen(card == null, $"No card has the figure {prefab} any more");
        return card;
    }

    /// <summary>Returns the card with this figure, or the oldest one if authors have copied it.</summary>
    public Cards? FindCard(string prefab) => _storage.Cards.Values.Where(card => card.Prefab == prefab).MinBy(static card => card.Id);

    /// <summary>A card that does nothing but walk to its enemies and hit them.</summary>
    public Cards Fighter => _storage.Cards.Values.Where(static card =>
            card is { ShowInDeck: true, AttackTypeIsMelee: true, Speed: > 0f, StartBuffs.Count: 0 }
            && card.Talents.All(static talent => talent!.Conf.TriggerIsOnDamageEnemy))
        .MinBy(static card => card.Id)!;

    /// <summary>Starts a fight whose units are shown.</summary>
    public FightSim Fight(List<PlacedUnit> blue, List<PlacedUnit> red, out FightView shown)
    {
        shown = new Node("Fight", Stage.Root).Add(new FightView { Services = Services, Settings = new BattleSettings() });
        return new FightSim(
            new FightInput
            {
                Content = MatchFixture.Fights, Field = Ground.Geometry, BlueCastleHp = 1000, RedCastleHp = 1000, Blue = blue, Red = red,
            },
            shown);
    }

    public void Step(FightSim fight, FightView shown)
    {
        fight.Step();
        shown.Place(1f);
        Step();
    }

    public void Step(int frames = 1)
    {
        for (; frames > 0; frames--)
        {
            _loop.Step(1.0 / 60.0);
        }
    }

    public void Dispose()
    {
        Stage.Dispose();
        _loop.Dispose();
    }
}
