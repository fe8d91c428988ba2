using System.Numerics;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;

namespace Kesh.Ui.Tool.Motion;

/// <content>Scenes of adventure runs.</content>
internal static partial class MotionScenes
{
    /// <summary>
    /// The player wins a match of an adventure, chooses a card and a rule, and starts the next match.
    /// </summary>
    private static void ContinueAdventure(FilmedGame game)
    {
        SetOut(game);
        game.Roll();
        WinMatch(game);
        ChooseFrom(game, ContainerRole.Cards);
        ChooseFrom(game, ContainerRole.Bonuses);
        game.Until(() => ScreenType.BattleIntro.IsOpened(), "the next match");
        UntilHandIsThere(game);
    }

    /// <summary>The player fights on a field with special cells.</summary>
    private static void FightOverCells(FilmedGame game)
    {
        game.Run("set_rating 1300");
        game.Wait(1);
        CloseTop(game);
        SetOut(game);
        game.Roll();
        EndPreparation(game);
        game.Wait(8);
    }

    /// <summary>The player wins the last match of an adventure.</summary>
    private static void EndAdventure(FilmedGame game)
    {
        SetOut(game);
        game.User.AdventureMode.BattleFinishCount = game.User.Storage.AdventureSettings.MaxMatches - 1;
        game.Roll();
        WinMatch(game);
        game.Until(() => game.IsHome, "home");
        game.Wait(3);
    }

    private static void SetOut(FilmedGame game)
    {
        game.Run([.. game.User.Storage.Cards.Values.Where(static card => card.ShowInDeck).Take(16).Select(static card => $"add_card {card.Id} 2")]);
        Streams.Raise(UiEvent.AdventureModeButtonClick);
        game.Click(ScreenType.PveStart, ButtonRole.Ok);
        ChooseFrom(game, ContainerRole.Decks);
        game.Until(() => game.User.AdventureMode.Deck != null, "the deck");
        ChooseFrom(game, ContainerRole.Bonuses);
        UntilHandIsThere(game);
        Streams.Raise(DebugEvent.UseBattleCard);
        game.Wait(1);
    }

    private static void ChooseFrom(FilmedGame game, ContainerRole role)
    {
        var choices = game.WaitFor(ScreenType.PveSelection).GetContainer(role)!;
        game.Until(() => choices.Instances.Exists(static item => item.IsActive), $"{role}");
        game.Wait(1.2);

        // In wide windows, the middle of a choice explains its card.
        var button = ButtonOf(choices.Instances[0], ButtonRole.Select).Rect!.WorldBox;
        game.Click(button.Center - new Vector2(0f, button.Size.Y * 0.4f), "click on a choice");
        game.Wait(0.5);
    }

    private static void WinMatch(FilmedGame game)
    {
        Streams.Raise(DebugEvent.WinFight);
        LeaveResults(game);
        game.Until(() => ScreenType.Reward.IsOpened() || ScreenType.PveSelection.IsOpened() || game.IsHome, "what was won");
        SkipRewards(game);
    }
}
