using System.Numerics;
using Kesh.Client.App.Scenes;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Simulation.Field;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Players place cards in a hurry, take units back, press too long or hit the wrong key. Afterwards, their hand must be
/// complete, and they must be able to place the next card.
/// </summary>
public sealed class HastyPlacerTests : HastyFixture
{
    /// <summary>Time after which everything must have come to rest, in seconds.</summary>
    private const float Rest = 2f;

    /// <summary>Number of rounds with which a series may begin. In later rounds, the player has more cards.</summary>
    private const int Rounds = 3;

    private HastyPlacer _hasty = null!;

    protected override int Length => 20;

    private BattlePhase Phase => GetInScene<BattleContext>().BattlePhase.Value;

    /// <summary>Whether a round is beginning, and the player doesn't have all its cards yet.</summary>
    private static bool IsDealing => ScreenType.RoundPopup.IsOpened() || ScreenType.BonusCards.IsOpened();

    private int Round => GetInScene<SharedState>().RoundIndex;

    private PlayerManager Player => GetInScene<PlayerManager>();

    [Fact]
    public void After_quick_actions_the_hand_is_complete_and_the_next_card_can_be_placed() => PlayAll(Enumerable.Range(1, 20));

    /// <summary>KESH_SEEDS sets the seeds, for example KESH_SEEDS=100-500.</summary>
    [Theory(Explicit = true)]
    [InlineData(false)]
    [InlineData(true)]
    public void After_many_quick_actions_the_hand_is_complete_and_the_next_card_can_be_placed(bool isWide)
    {
        IsWide = isWide;
        PlayAll(QuickSeries.ReadSeeds("1-300"));
    }

    protected override void Begin(int seed)
    {
        if (!IsRunning)
        {
            Tweaks.Instance.SkipPopupsOnStart = true;
            StartGame();
        }
        else
        {
            Streams.Raise(UiEvent.FightModeReturnToBase);
        }

        Until(GoHome, "home");
        (User.Storage.GameSettings.WinRoundsCount, User.Storage.GameSettings.MaxRoundsCount) = (Rounds, 7);
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle && CanPlace(), "the hand");
        for (var round = seed % Rounds; round > 0; round--)
        {
            Streams.Raise(DebugEvent.WindRound);
            Until(() => !CanPlace(), "the end of the round");
            Until(CanPlace, "the next round");
        }

        StepSeconds(0.5f);
        _hasty = new HastyPlacer(() => Stage.Root.GetInChildren<SceneLevel>()!.Level!);
    }

    private protected override QuickAction Choose(Random chance) => _hasty.Choose(chance);

    protected override string? FindFaultMeanwhile() =>
        ScreenType.BattleCardInfo.IsOpened() && Stage.Pointers.TouchCount == 0 ? "the details of a card stay open" : null;

    protected override string? FindFault()
    {
        StepSeconds(Rest);
        if (ScreenType.BattleCardInfo.IsOpened())
        {
            return "the details of a card are open";
        }

        while (ComeBack())
        {
            var round = Round;
            var fault = _hasty.FindFaultInHand() ?? PlaceNext();
            if (Phase == BattlePhase.RoundPreparation && Round == round)
            {
                return fault;
            }

            // The preparation has ended while the player was placing the card, so they try again in the next round.
        }

        return null;
    }

    /// <summary>
    /// If the player has clicked on "Fight!", takes it back or waits for the next round. Returns false if the battle is
    /// over.
    /// </summary>
    private bool ComeBack()
    {
        if (Window.GetWindow(ScreenType.HudNew)?.GetButton(ButtonRole.Cancel) is { Button.IsUsable: true } undo)
        {
            Click(undo, ButtonRole.Cancel);
            StepSeconds(Rest);
        }

        // The next round may have just begun.
        if (Phase != BattlePhase.RoundPreparation || IsDealing)
        {
            Until(() => IsOver() || CanPlace(), "the next round");
            StepSeconds(Rest);
        }

        return !IsOver();

        bool IsOver() => Project.AppContext.AppPhase.Value != AppPhase.Battle || ScreenType.FightFinishDuel.IsOpened();
    }

    private string? PlaceNext()
    {
        string? fault = null;
        foreach (var frames in _hasty.PlaceNext(new ScriptedHand(Stage), (int)(Rest / FrameSeconds), found => fault = found))
        {
            StepTimed(frames);
        }

        return fault;
    }

    /// <summary>Closes what greets the player at home, such as a message about the battle that they left.</summary>
    private bool GoHome()
    {
        if (Project.AppContext.AppPhase.Value != AppPhase.Base || !ScreenType.Home.IsOpened())
        {
            return false;
        }

        UIController.GoBackToScreen(ScreenType.Home);
        return Project.AppContext.TopScreen.Value == ScreenType.Home && !Get<ScreenQueueController>().IsActive;
    }

    private bool CanPlace() => Phase == BattlePhase.RoundPreparation && Player.Summons.Value > 0
        && HastyPlacer.Cards.Count == Math.Min(GetInScene<BattleContext>().Rules.BattleShopLimit, Player.Summons.Value)
        && !IsDealing;
}
