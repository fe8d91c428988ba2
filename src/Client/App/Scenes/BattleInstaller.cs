/*
 * Registers the objects of a battle in one pass: first its state, then either the visible field or
 * a HiddenFight, then screens, controllers and the rules of the mode. GameScenes supplies the
 * BattleContext and the isUnwatched flag from the project's level. The flag is checked at several
 * places instead of once, because the visible objects have to stand at different positions in the
 * order.
 */
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Bots;
using Kesh.Client.Battle.Match.Fights;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.DevTools.Overlay;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Meta.Features.Mail;
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Tree;

namespace Kesh.Client.App.Scenes;

/// <summary>Objects of the battle scene, for all modes.</summary>
public static class BattleInstaller
{
    // The order matters: objects are initialized, ticked and disposed in this order, and each message reaches them in
    // this order. Objects that store the battle's state come before those that control its rounds.
    public static void InstallBindings(Bindings bindings, Node scene, BattleContext battle, bool isUnwatched)
    {
        // Ends the measurement of CoreGameplayLoading before anything is registered, so the work
        // below isn't part of it.
        Streams.Raise(ProfilerEvent.ProcessFinished, Process.CoreGameplayLoading);
        bindings.Single<BattleManager>();
        bindings.Single<Round>();
        bindings.Single<UnitLog>();
        bindings.Single<StatisticManager>();
        bindings.Single<MobsManager>();
        bindings.Single<OpponentAnimationManager>();
        bindings.Single<Teams>();
        bindings.Single<SharedState>();
        bindings.Single<BotDataFactory>();
        bindings.Single<PlayerFactory>();
        bindings.Each<BotBehaviour>();
        if (isUnwatched)
        {
            // Takes the place of the whole field. An unwatched battle has no camera, FightView or
            // labels, so objects registered for both cases must work without them.
            bindings.Single<HiddenFight>();
        }
        else
        {
            BattleDisplayInstaller.BindField(bindings, scene);
        }

        bindings.Single<BattleMemory>();
        bindings.Single<SharedStateController>();
        bindings.Single<ConnectionController>();
        bindings.Single<PlayerManager>();
        bindings.AddScreens(scene, "BattleScreenInstaller", isUnwatched ? [ScreenType.HudNew] : []);
        bindings.Single<FeatureNotice>();
        bindings.Single<MailController>(atOnce: true);
        bindings.AddFlyOuts();
        bindings.Single<SlotManager>();
        bindings.Single<SquadPlacementController>();
        bindings.Single<SquadTeammateController>();
        // Stands above BattleUnitsController and BattleController, so that the preparation's
        // controllers receive each event before them. Moving this up to BindField would also put
        // it ahead of PlayerManager and SlotManager.
        if (!isUnwatched)
        {
            BattleDisplayInstaller.BindControllers(bindings, battle.IsTutorialFight);
        }

        bindings.Single<BattleUnitsController>();
        bindings.Single<BattleController>();
        bindings.Single<MasterWatch>();
        bindings.Single<RoundPatience>();
        bindings.Single<ClientController>();
        BindMode(bindings, battle.FightMode);
        bindings.Single<UiCanvasView>(atOnce: true);
    }

    /// <summary>
    /// Adds the services that all modes share, then one results manager and one game controller for
    /// the mode. Since this runs after the common controllers are registered, messages reach the
    /// mode's objects last of these.
    /// </summary>
    private static void BindMode(Bindings bindings, FightMode mode)
    {
        bindings.Single<GameControllerServices>();
        bindings.Single<ResultScreens>();
        switch (mode)
        {
            case FightMode.Duel:
                bindings.Single<FightResultsManager>();
                bindings.Single<DuelGameController>();
                bindings.Single<DuelBotReplaceController>();
                break;
            case FightMode.Coop:
                bindings.Single<FightResultsManager>();
                bindings.Single<CoopGameController>();
                bindings.Single<CoopBotReplaceController>();
                break;
            // Adventure reuses the duel's game controller but has its own results manager, and it
            // registers no controller that replaces players with bots.
            case FightMode.Adventure:
                bindings.Single<AdventureFightResultsManager>();
                bindings.Single<DuelGameController>();
                break;
            // A mode without a case stops the installation here, so a new FightMode needs its own
            // case before its battles can load.
            default:
                throw new ArgumentOutOfRangeException(nameof(mode), mode, null);
        }
    }
}
