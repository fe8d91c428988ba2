/*
 * Plays battles by script on a FilmedGame: the scenes raise events, click buttons or drag cards,
 * and wait for a state of the game before they go on. Most of them begin with StartDuel, which
 * returns when the hand can be used, and those that need the fight itself call EndPreparation
 * next. Each scene calls Roll once, and where it stands decides which steps come before it as mere
 * preparation. The helpers at the end read the live windows and the battle's scene, so they work
 * only while a battle is open.
 */
using System.Numerics;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.View;
using Kesh.Client.DevTools;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Simulation.Field;

namespace Kesh.Desktop.Ui.Motion;

/// <content>Scenes of battles.</content>
internal static partial class MotionScenes
{
    /// <summary>Id of the bot that the player fights against.</summary>
    private const int Opponent = 7;

    /// <summary>
    /// Cells are numbered row by row from 0 to Rows * Columns - 1, which is 19. Cell 7 is in row 7
    /// / 5 = 1 and column 7 % 5 = 2.
    /// </summary>
    private const int Rows = 4;
    private const int Columns = 5;

    /// <summary>The units of a full field. Some of them fight from afar, and the hen comes back to life.</summary>
    private static readonly string[] Crowd = ["hen", "pan", "goose", "hen", "frog", "fiddler", "hen"];

    /// <summary>
    /// Looked up in the HUD at each access, so it shows the cards of that moment. It throws while
    /// the HUD isn't there, so call UntilHandIsThere first.
    /// </summary>
    private static List<Node> Hand => Window.GetWindow(ScreenType.HudNew)!.GetInnerRef(InnerRefRole.Self)!.GetContainer(ContainerRole.Cards)!.Instances;

    /// <summary>
    /// Calls Roll before it raises the event, unlike the scenes that use StartDuel, because here
    /// the way into the battle is the scene itself.
    /// </summary>
    private static void StartBattle(FilmedGame game)
    {
        game.Wait(1);
        game.Roll();
        game.Wait(0.1);
        Streams.Raise(UiEvent.StartDuelFightWithBotId, Opponent);
        UntilHandIsThere(game);
        game.Wait(0.5);
    }

    /// <summary>
    /// Drags the first card of the hand onto the field and from there back to where it lay.
    /// </summary>
    private static void TakeCardBack(FilmedGame game)
    {
        StartDuel(game);
        game.Roll();
        // Both places are taken before the first drag. Afterwards, Hand[0] needn't be the same
        // card, and the way back would end somewhere else.
        var (card, cell) = (PlaceOfCard(), PlaceOfCell(game, 1, 1));
        game.Drag(card, cell, 10);
        game.Wait(0.1);
        game.Drag(cell, card, 8);
        game.Wait(1);
    }

    /// <summary>The preparation ends, and both squads become visible.</summary>
    private static void Reveal(FilmedGame game)
    {
        StartDuel(game);
        game.Roll();
        EndPreparation(game);
        game.Wait(4);
    }

    /// <summary>The player wins a round, and the next one begins.</summary>
    private static void BeginNextRound(FilmedGame game)
    {
        StartDuel(game);
        EndPreparation(game);
        game.Wait(4);
        // The first preparation and four seconds of the fight are over by now, so that only the
        // end of the round and the change to the next one follow.
        game.Roll();
        DebugLogConsole.Run("kill_opponent_units");
        var context = game.Scene.Get<BattleContext>();
        // EndPreparation has already waited for RoundFight, so RoundPreparation can only mean the
        // following round here, not the one that was just played.
        game.Until(() => context.BattlePhase.Value == BattlePhase.RoundPreparation, "the next round");
        UntilHandIsThere(game);
    }

    /// <summary>
    /// Wins from within the preparation, without EndPreparation, and follows the windows of the
    /// result until home is there again.
    /// </summary>
    private static void EndDuel(FilmedGame game)
    {
        StartDuel(game);
        game.Roll();
        Streams.Raise(DebugEvent.WinFight);
        LeaveResults(game);
        game.Until(() => game.IsHome, "home");
        game.Wait(1.5);
    }

    /// <summary>The player has won a fight against one opponent, and clicks through its results and rewards.</summary>
    private static void LeaveResults(FilmedGame game)
    {
        game.Click(ScreenType.FightFinishDuel, ButtonRole.Ok, 2);
        game.Click(ScreenType.FightRewardsDuel, ButtonRole.Continue, 2);
    }

    /// <summary>The player leaves a duel during the preparation.</summary>
    private static void GiveUp(FilmedGame game)
    {
        StartDuel(game);
        game.Roll();
        game.Click(ScreenType.HudNew, ButtonRole.Exit, 0.2);
        game.Click(ScreenType.FightEscape, ButtonRole.Ok);

        // A beginner has no rating to lose, so there is no window with rewards.
        game.Click(ScreenType.FightFinishDuel, ButtonRole.Ok, 2);
        game.Until(() => game.IsHome, "home");
        game.Wait(1);
    }

    /// <summary>
    /// Does the same as StartDuel by hand, because this fight is started with a mode instead of a
    /// bot's id. Its results also have other screens than those in LeaveResults.
    /// </summary>
    private static void EndCoop(FilmedGame game)
    {
        Streams.Raise(UiEvent.StartBotFight, FightMode.Coop);
        UntilHandIsThere(game);
        Streams.Raise(DebugEvent.UseBattleCard);
        game.Wait(1);
        game.Roll();
        Streams.Raise(DebugEvent.WinFight);
        game.Click(ScreenType.FightFinish, ButtonRole.Ok, 2);
        game.Click(ScreenType.FightRewardsCoop, ButtonRole.Continue, 2);
        game.Until(() => game.IsHome, "home");
        game.Wait(1.5);
    }

    /// <summary>All cells of the field are full, and some units come back to life.</summary>
    private static void FightInCrowd(FilmedGame game)
    {
        StartDuel(game);
        var players = game.Scene.Get<BattleManager>().Players;
        // Fills the squads that exist already. The subscription below acts only when another
        // update arrives.
        players.ForEach(Fill);

        // Replace the squads that the players still send, too.
        using (Streams.Subscribe<SquadUpdateData>(NetGlobalEvent.SquadUpdate, _ => players.ForEach(Fill)))
        {
            game.Roll();
            EndPreparation(game);
        }

        // The subscription ended when EndPreparation returned, which is as soon as the fight
        // began. Squads that arrive from here on aren't replaced.
        game.Wait(12);

        // Puts a unit on each of the 20 cells and repeats Crowd as often as needed: cell 8 is at
        // Coords(1, 3) and gets Crowd[8 % 7], a pan. Ids start at PlayerId * 20, so player 1 has
        // 20 to 39 and player 2 has 40 to 59, and no two units share one. First throws if no card
        // has the name.
        void Fill(Player player) => game.Scene.Get<SharedState>().GetState(player)!.SquadInfo =
        [
            .. Enumerable.Range(0, Rows * Columns).Select(cell => new SquadUnitInfo
            {
                UniqId = (player.PlayerId * Rows * Columns) + cell, OwnerId = player.PlayerId, Coords = new Coords(cell / Columns, cell % Columns),
                CardUnitId = game.User.Storage.Cards.Values.First(card => card.TechnicalName == Crowd[cell % Crowd.Length]).Id,
            }),
        ];
    }

    /// <summary>
    /// Leaves the battle in its preparation with the hand ready. It doesn't call Roll, so that each
    /// scene can choose its own beginning.
    /// </summary>
    private static void StartDuel(FilmedGame game)
    {
        Streams.Raise(UiEvent.StartDuelFightWithBotId, Opponent);
        UntilHandIsThere(game);
        Streams.Raise(DebugEvent.UseBattleCard);
        game.Wait(1);
    }

    /// <summary>
    /// Needs the HUD with its fight button, and returns only when the phase has changed, so callers
    /// can rely on a running fight.
    /// </summary>
    private static void EndPreparation(FilmedGame game)
    {
        var context = game.Scene.Get<BattleContext>();
        game.Click(Window.GetWindow(ScreenType.HudNew)!.GetButton(ButtonRole.Fight)!.Button.Node);
        game.Until(() => context.BattlePhase.Value == BattlePhase.RoundFight, "the fight");
    }

    /// <summary>
    /// The HUD has to be open before the context is fetched, because the battle's objects are
    /// looked up in the scene that is current at that moment.
    /// </summary>
    private static void UntilHandIsThere(FilmedGame game)
    {
        game.Until(() => ScreenType.HudNew.IsOpened(), "the battle");
        var context = game.Scene.Get<BattleContext>();
        // All of this must be true in the same check: the phase alone isn't enough while there is
        // nothing to summon or while a popup of the round lies over the hand.
        game.Until(
            () => context.BattlePhase.Value == BattlePhase.RoundPreparation && game.Scene.Get<PlayerManager>().Summons.Value > 0
                && !ScreenType.RoundPopup.IsOpened() && !ScreenType.BonusCards.IsOpened(),
            "the hand");
        game.Wait(0.7);
    }

    /// <summary>
    /// Uses the first card, so the hand mustn't be empty.
    /// </summary>
    private static Vector2 PlaceOfCard() => ScriptedHand.PlaceOf(ButtonOf(Hand[0], ButtonRole.Select));

    /// <summary>
    /// Converts the cell's position in the view to the screen, where drags take place. The result
    /// doesn't follow the camera if it moves later.
    /// </summary>
    private static Vector2 PlaceOfCell(FilmedGame game, int row, int column) =>
        game.Scene.Get<Camera>().WorldToScreen(game.Scene.Get<BattlegroundView>().GetNormalViewPosition(row, column));
}
