/*
 * Registers the visible half of a battle in two steps, which BattleInstaller calls only if the
 * battle is watched. BindField comes first and hangs the camera, ground, units and labels below
 * the scene's node; its factories fetch what they need from the Level. BindControllers follows
 * later, after the battle's state and screens, and adds the objects for preparation and input.
 * BuildGround and BuildServices assemble the two views that need more than a constructor call.
 */
using Kesh.Client.Battle.Input;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Reveal;
using Kesh.Client.Battle.Match.Shop;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Battle.Screens;
using Kesh.Client.Battle.Tutorial;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Meta.Features.InfoBubbles;
using Kesh.Content.Battle;
using Kesh.Content.Facts;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Client.App.Scenes;

/// <summary>
/// Objects that show a battle and react to touches, except for the battle's windows. If a battle isn't shown, it
/// doesn't have these objects.
/// </summary>
public static class BattleDisplayInstaller
{
    public static void BindField(Bindings bindings, Node scene)
    {
        bindings.Single(_ => new Node("Camera", scene).Add(new Camera()));
        bindings.Single(level => BuildGround(level, new Node("Battleground", scene)));
        // The pool is added to its node before BuildServices runs, because that method reads
        // pool.Stage.
        bindings.Single(level => BuildServices(level, new Node("Units", scene).Add(new SharedPool())));
        // WasDark is true for a stationary unit, whoever owns it, and otherwise only for a
        // teammate's unit. Teams is looked up when the function is called, and not at all for
        // stationary units. For example, an opponent's unit that isn't stationary gives false.
        bindings.Single(level => new Node("Fight", scene).Add(new FightView
        {
            Services = level.Get<UnitViewServices>(), Settings = level.Get<BattleSettings>(),
            WasDark = unit => unit.IsStationary || level.Get<Teams>().IsTeammate(unit.OwnerId),
        }));
        // Shares the Effects layer with the damage labels, so only Order tells the two apart: 2000
        // here, 1000 there.
        bindings.Single(
            level => new Node("Labels", scene).Add(new UnitLabels
            {
                Fight = level.Get<FightView>(), Battle = level.Get<BattleManager>(), Tweaks = level.Get<Tweaks>(),
                Layer = SortingLayer.Effects, Order = 2000,
            }),
            atOnce: true);
        bindings.Single(
            level => new Node("Damage labels", scene).Add(new DamageLabels
            {
                Tweaks = level.Get<Tweaks>(), Layer = SortingLayer.Effects, Order = 1000,
            }),
            atOnce: true);
        bindings.Single<BattleSoundController>();
        // The same class is registered twice, so a user must name the deck that it wants.
        bindings.Single<DeckWidget>(IDeckWidget.PlayerDeck);
        bindings.Single<DeckWidget>(IDeckWidget.TeammateDeck);
    }

    /// <summary>
    /// Adds the controllers of the preparation. Call this before you add the objects that start fights. Events reach
    /// objects in the order in which they were added, so these controllers can hide the placed units before the fight
    /// begins.
    /// </summary>
    public static void BindControllers(Bindings bindings, bool isTutorial)
    {
        bindings.Single<FightPreparation>();
        bindings.Single<BattlegroundController>();
        bindings.Single<FigureFinder>();
        bindings.Single<OpponentSquadController>();
        bindings.Single<SquadView>();
        bindings.Single<TeammateSquadView>();
        bindings.Single<SquadGestures>();
        bindings.Single<TeammatePings>();
        bindings.Single<MobPlacementController>();
        bindings.Single<InputController>(atOnce: true);
        bindings.Single<InfoPopupOpener>(atOnce: true);
        bindings.Single<BattleBonusInfoOpener>(atOnce: true);
        // Other battles don't have these two objects, so code that also runs outside the tutorial
        // can't rely on them.
        if (isTutorial)
        {
            bindings.Single<BattleMarks>();
            bindings.Single<BattleTutorialController>();
        }
    }

    /// <summary>
    /// Takes the camera and settings from the level, but the mode and the skin from the battle's
    /// context, so both must be decided before the ground is first requested.
    /// </summary>
    private static BattlegroundView BuildGround(Level level, Node node)
    {
        var context = level.Get<BattleContext>();
        var ground = node.Add(new BattlegroundView());
        ground.Construct(
            level.Get<Camera>(), level.Get<BattleSettings>(), context.FightMode, new BattlegroundSkin(context.GetBattlegroundSkin()));
        return ground;
    }

    private static UnitViewServices BuildServices(Level level, SharedPool pool)
    {
        var services = new UnitViewServices
        {
            Battleground = level.Get<BattlegroundView>(), Pool = pool, Templates = new BattleTemplates(pool.Stage),
            Shows = level.Get<CardShows>(), HpInCell = level.Get<GameSettings>().HpInCell,
        };
        // Gives each instance that the pool passes to this callback the same services object. An
        // instance without a UnitView is left as it is.
        pool.Init(instance => instance.Get<UnitView>()?.Construct(services));
        return services;
    }
}
