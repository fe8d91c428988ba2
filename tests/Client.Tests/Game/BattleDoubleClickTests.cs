using Kesh.Client.Battle.Match;
using Kesh.Client.Foundation;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Tree;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Tests double clicks in battles, in the windows after a battle, and on the choices of an adventure run.
/// </summary>
public sealed class BattleDoubleClickTests : DoubleClickFixture
{
    private const int MaxSteps = 300;

    /// <summary>
    /// Plays one duel to its end. Then it starts another duel and leaves it, to try the question about leaving.
    /// </summary>
    [Theory, MemberData(nameof(Pauses))]
    public void A_double_click_in_a_duel_presses_only_the_button_that_the_first_click_hits(float pause)
    {
        StartAtHome();
        StartDuel();
        PlayOn("Duel", pause);
        StartDuel();
        AskAboutLeaving();
        foreach (var name in FindButtons().ConvertAll(static found => found.Name).FindAll(IsInQuestion).OrderBy(IsLeaving))
        {
            if (!ScreenType.FightEscape.IsOpened())
            {
                AskAboutLeaving();
            }

            Try(name, FindButtons(name)[0].Node, pause);
        }

        PlayOn("Left duel", pause);
        Judge(leastClicks: 20, leastWindows: 5);
    }

    [Theory, MemberData(nameof(Pauses))]
    public void A_double_click_in_an_adventure_run_chooses_only_one_thing(float pause)
    {
        StartAtHome();
        GiveCards();
        Press(ScreenType.Home, ButtonRole.Coop);
        Press(ScreenType.PveStart, ButtonRole.Ok);
        Choose(ContainerRole.Decks, pause);
        Choose(ContainerRole.Bonuses, pause);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle && IsPreparing, "the first match");
        Assert.Single(User.AdventureMode.Modifiers);
        StepSeconds(1f);
        Streams.Raise(DebugEvent.WinFight);
        TryOpened(ScreenType.FightFinishDuel, ButtonRole.Ok, pause);
        TryOpened(ScreenType.FightRewardsDuel, ButtonRole.Continue, pause);

        // The second click may already have closed the window with the rewards.
        Until(() => ScreenType.Reward.IsOpened() || ScreenType.PveSelection.IsOpened(), "the rewards");
        var hasRewards = ScreenType.Reward.IsOpened();
        while (ScreenType.Reward.IsOpened())
        {
            TryOpened(ScreenType.Reward, ButtonRole.Overlay, pause);
        }

        Choose(ContainerRole.Cards, pause);
        Choose(ContainerRole.Bonuses, pause);
        Until(() => IsPreparing, "the second match");
        Assert.Equal(User.Storage.CountStartDeck() + 1, User.AdventureMode.Deck!.Cards.Count);

        // The player has chosen twice. If both choices are the same modifier with different ranks, only the second one
        // remains.
        Assert.InRange(User.AdventureMode.Modifiers.Count, 1, 2);
        Judge(leastClicks: hasRewards ? 7 : 6, leastWindows: hasRewards ? 4 : 3);
    }

    private bool IsPreparing => Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation;

    private void StartDuel()
    {
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);

        // Wait until the banners at the start of the battle are gone. Otherwise, the question about leaving would close
        // together with them.
        Until(
            () => Project.AppContext.AppPhase.Value == AppPhase.Battle && IsPreparing && Project.AppContext.TopScreen.Value == ScreenType.HudNew
                && FindButtons().Exists(static found => found.Name.Contains("hand-card", StringComparison.Ordinal)),
            "the hand");
        StepSeconds(Rest);
    }

    private void AskAboutLeaving()
    {
        ScreenType.FightEscape.Open();
        StepSeconds(Rest);
    }

    /// <summary>
    /// Double-clicks one button of each kind, except the one that leaves the battle. If there is no new kind, continues
    /// the battle until more buttons appear.
    /// </summary>
    private void PlayOn(string place, float pause)
    {
        for (var step = 0; Project.AppContext.AppPhase.Value == AppPhase.Battle; step++)
        {
            Assert.True(step < MaxSteps, $"{place} doesn't end. On top: {Project.AppContext.TopScreen.Value}");
            if (FindButtons().Find(found => !IsLeaving(found.Name) && IsNew(place, GetKind(found.Name))) is { Node: { } node } found)
            {
                Try($"{place}: {found.Name}", node, pause);
                continue;
            }

            var top = Project.AppContext.TopScreen.Value;
            if (top == ScreenType.HudNew && IsPreparing)
            {
                Streams.Raise(DebugEvent.WindRound);
            }
            else if (top is not (ScreenType.HudNew or ScreenType.BattleIntro or ScreenType.RoundPopup or ScreenType.BonusCards))
            {
                top.Close();
            }

            StepSeconds(Rest);
        }
    }

    private static bool IsInQuestion(string name) => name.StartsWith($"{ScreenType.FightEscape}/", StringComparison.Ordinal);

    private static bool IsLeaving(string name) => IsInQuestion(name) && name.Contains($"/{ButtonRole.Ok} ", StringComparison.Ordinal);

    /// <summary>
    /// Returns the name of a button without the number at its end, so that all cards of a hand count as one kind.
    /// </summary>
    private static string GetKind(string name) => name[..name.LastIndexOf(' ')];

    private void Choose(ContainerRole role, float pause)
    {
        Until(() => ScreenType.PveSelection.IsOpened() && Items().Exists(static item => item.IsActive), $"{role}");
        StepSeconds(1f);
        Try($"{role}", Items()[0].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Node, pause);

        List<Node> Items() => Window.GetWindow(ScreenType.PveSelection)!.GetContainer(role)!.Instances;
    }

    private void TryOpened(ScreenType screen, ButtonRole role, float pause)
    {
        var button = WaitFor(screen).GetButton(role)!.Button.Node;
        StepSeconds(1f);
        Try($"{screen}, {role}", button, pause);
    }
}
