/*
 * Fills the closing summary of a co-op battle once, when the window opens. Names come from the
 * teams, while the outcome, rewards and round history come from the context. ShowReward fills one
 * item per reward, and ShowHearts works out both sides' hearts from the round winners, as no heart
 * count is passed in.
 */
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Screens;

/// <summary>Shows the result of a co-op battle in short: who has won, the remaining hearts and the rewards.</summary>
[UiScreen(ScreenType.CoopFinish)]
public sealed class CoopFinishWindow(Teams teams) : Window
{
    protected override void OnOpen(object? context)
    {
        var finish = (CoopFinishContext)context!;
        OnAfterClose = finish.OnAfterClose;
        CloseOn(ButtonRole.Ok);
        var opponents = teams.GetOpponents();
        SetName(TextRole.Name, teams.Self);
        SetName(TextRole.TeammateNick, teams.Teammate);
        SetName(TextRole.OpponentNick, opponents[0]);
        // The last opponent is taken rather than the second, so a list with a single opponent
        // shows that name in both places. The list must not be empty.
        SetName(TextRole.SecondOpponentNick, opponents[^1]);
        _ = SetState(finish.IsBattleWinner ? StateRole.Victory : StateRole.Defeat);
        _ = SetState(finish.Rewards.Count > 0 ? StateRole.Full : StateRole.Cut);
        GetContainer(ContainerRole.Rewards)!.FillWithItems(finish.Rewards, ShowReward);
        ShowHearts(finish.RoundHistory);
    }

    private static void ShowReward(ReferenceView view, MoneyInfo reward)
    {
        // Only tokens and gold select a state here; for other types just the count is set.
        if (reward.Type is MoneyId.Token or MoneyId.Gold)
        {
            _ = view.SetState(reward.Type == MoneyId.Token ? StateRole.Points : StateRole.Money);
        }

        view.SetText(TextRole.MoneyCount, $"+{reward.Count}");
    }

    /// <summary>
    /// A missing player, such as an absent teammate, gets an empty name.
    /// </summary>
    private void SetName(TextRole role, Player? player) => SetText(role, PlayerText.Literal(player?.Nick ?? ""));

    /// <summary>Shows the remaining hearts. Each lost round costs one heart, and a draw costs both sides one.</summary>
    private void ShowHearts(IReadOnlyList<WinnerType> rounds)
    {
        var full = Storage.GameSettings.WinRoundsCount;
        // A side loses hearts for rounds won by the other side or by nobody. With 5 full hearts
        // and the winners Blue, Blue, Nobody, blue keeps 5 - 1 = 4 and red 5 - 3 = 2.
        var blue = full - rounds.Count(static winner => winner is WinnerType.Red or WinnerType.Nobody);
        var red = full - rounds.Count(static winner => winner is WinnerType.Blue or WinnerType.Nobody);
        // Hearts are counted by colour but shown by side, so the pair is swapped unless the player
        // is on the blue team.
        var (own, others) = teams.Self.Team == Team.Blue ? (blue, red) : (red, blue);
        GetContainer(ContainerRole.PlayerHearts)!.FillHearts(own, full);
        GetContainer(ContainerRole.OpponentHearts)!.FillHearts(others, full);
    }
}
