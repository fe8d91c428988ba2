using System.Numerics;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.View;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Simulation.Field;

namespace Kesh.Ui.Tool.Motion;

/// <content>Scenes of battles.</content>
internal static partial class MotionScenes
{
    /// <summary>Id of the bot that the player fights against.</summary>
    private const int Opponent = 7;

    private const int Rows = 4;
    private const int Columns = 5;

    /// <summary>The units of a full field. Some of them fight from afar, and the hen comes back to life.</summary>
    private static readonly string[] Crowd = ["hen", "pan", "goose", "hen", "frog", "fiddler", "hen"];

    private static readonly string[] Row = ["hen", "pan", "goose", "fiddler", "frog"];

    private static List<Node> Hand => Window.GetWindow(ScreenType.HudNew)!.GetInnerRef(InnerRefRole.Self)!.GetContainer(ContainerRole.Cards)!.Instances;

    private static void StartBattle(FilmedGame game)
    {
        game.Wait(1);
        game.Roll();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, Opponent);
        UntilHandIsThere(game);
        game.Wait(0.5);
    }

    private static void TakeCardBack(FilmedGame game)
    {
        StartDuel(game);
        game.Roll();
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
    private static void WinRound(FilmedGame game) => EndRound(game, own: Row, foes: []);

    private static void LoseRound(FilmedGame game) => EndRound(game, own: [], foes: Row);

    /// <summary>Without fighters, the round ends in a draw.</summary>
    private static void DrawRound(FilmedGame game) => EndRound(game, own: [], foes: []);

    /// <summary>A round ends without resistance, and the next one begins.</summary>
    private static void EndRound(FilmedGame game, string[] own, string[] foes)
    {
        StartDuel(game);
        FightAlmostToEnd(game, own, foes);
        game.Roll();
        var context = game.Scene.Get<BattleContext>();
        game.Until(() => context.BattlePhase.Value == BattlePhase.RoundPreparation, "the next round");
        UntilHandIsThere(game);
    }

    /// <summary>The opponent loses their last life, and the result of the duel appears.</summary>
    private static void WinLastRound(FilmedGame game)
    {
        StartDuel(game);
        game.Scene.Get<PlayerManager>().OpponentLifes.Value = 1;
        FightAlmostToEnd(game, own: Row, foes: []);
        game.Roll();
        game.WaitFor(ScreenType.FightFinishDuel);
    }

    /// <summary>Lets the squads fight until one castle is about to fall.</summary>
    private static void FightAlmostToEnd(FilmedGame game, string[] own, string[] foes)
    {
        BeginFight(game, own, foes);
        var player = game.Scene.Get<PlayerManager>();
        game.Until(
            () => own.Length == foes.Length || Math.Min(player.CastleHp.Value, player.OpponentCastleHp.Value) < player.FullCastleHp.Value / 5,
            "the end of the round");
    }

    /// <summary>Units summon others, and throw enemies across the field.</summary>
    private static void ShowTricks(FilmedGame game)
    {
        StartDuel(game);
        BeginFight(game, own: ["ram", "", "moon", "", "keeper"], foes: ["pan", "", "frog", "", "morel", "", "", "hen"]);
        game.Wait(2.5);
        game.Roll();
        game.Wait(6);
    }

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

    /// <summary>A co-op battle begins. The player places a card in their turn, and the other players theirs.</summary>
    private static void TakeTurns(FilmedGame game)
    {
        game.Wait(1);
        game.Roll();
        Streams.Raise(UiEvent.StartBotFight, FightMode.Coop);
        UntilHandIsThere(game);
        var battle = game.Scene.Get<BattleManager>();
        game.Until(() => battle.Players.Exists(player => player.PlayerId == game.User.Id.Value && player.IsPicked), "the player's turn");
        game.Wait(1);
        game.Drag(PlaceOfCard(), PlaceOfCell(game, 1, 1), 10);
        game.Wait(1);
        EndPreparation(game);
        game.Wait(4);
    }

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
        var all = Enumerable.Range(0, Rows * Columns).Select(static cell => Crowd[cell % Crowd.Length]).ToArray();
        game.Roll();
        BeginFight(game, all, all);
        game.Wait(12);
    }

    /// <summary>Replaces the squads and ends the preparation.</summary>
    /// <param name="own">
    /// Cards of the player's squad, cell by cell from the left, beginning with the front row. Empty names leave a cell
    /// empty.
    /// </param>
    /// <param name="foes">Cards of the opponent's squad.</param>
    private static void BeginFight(FilmedGame game, string[] own, string[] foes)
    {
        var players = game.Scene.Get<BattleManager>().Players;
        players.ForEach(Fill);

        // Replace the squads that the players still send, too.
        using (Streams.Subscribe<SquadUpdateData>(NetGlobalEvent.SquadUpdate, _ => players.ForEach(Fill)))
        {
            EndPreparation(game);
        }

        void Fill(Player player) => game.Scene.Get<SharedState>().GetState(player)!.SquadInfo =
        [
            .. from place in (player.PlayerId == game.User.Id.Value ? own : foes).Index()
               where place.Item != ""
               select new SquadUnitInfo
               {
                   UniqId = (player.PlayerId * Rows * Columns) + place.Index, OwnerId = player.PlayerId,
                   Coords = new Coords(Rows - 1 - (place.Index / Columns), place.Index % Columns),
                   CardUnitId = game.User.Storage.Cards.Values.First(card => card.TechnicalName == place.Item).Id,
               },
        ];
    }

    private static void StartDuel(FilmedGame game)
    {
        Streams.Raise(UiEvent.StartDuelFightWithBotId, Opponent);
        UntilHandIsThere(game);
        Streams.Raise(DebugEvent.UseBattleCard);
        game.Wait(1);
    }

    private static void EndPreparation(FilmedGame game)
    {
        var context = game.Scene.Get<BattleContext>();
        game.Click(Window.GetWindow(ScreenType.HudNew)!.GetButton(ButtonRole.Fight)!.Button.Node);
        game.Until(() => context.BattlePhase.Value == BattlePhase.RoundFight, "the fight");
    }

    private static void UntilHandIsThere(FilmedGame game)
    {
        game.Until(() => ScreenType.HudNew.IsOpened(), "the battle");
        var context = game.Scene.Get<BattleContext>();
        game.Until(
            () => context.BattlePhase.Value == BattlePhase.RoundPreparation && game.Scene.Get<PlayerManager>().Summons.Value > 0
                && !ScreenType.RoundPopup.IsOpened() && !ScreenType.BonusCards.IsOpened(),
            "the hand");
        game.Wait(0.7);
    }

    private static Vector2 PlaceOfCard() => ScriptedHand.PlaceOf(ButtonOf(Hand[0], ButtonRole.Select));

    private static Vector2 PlaceOfCell(FilmedGame game, int row, int column) =>
        game.Scene.Get<Camera>().WorldToScreen(game.Scene.Get<BattlegroundView>().GetNormalViewPosition(row, column));
}
