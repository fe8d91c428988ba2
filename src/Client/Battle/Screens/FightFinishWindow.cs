/*
 * Shows two plates, one for each side, each with a shared row of hearts and two players. OnOpen
 * takes the result from the FightFinishContext and passes each side to ShowPair, which fills the
 * hearts and hands the two players to ShowPlayer.
 */
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Content;

namespace Kesh.Client.Battle.Screens;

/// <summary>Shows which side has won a co-op battle.</summary>
[UiScreen(ScreenType.FightFinish)]
public sealed class FightFinishWindow(Teams teams, PlayerManager player) : Window
{
    public override bool IsTappedThrough => true;

    protected override void OnOpen(object? context)
    {
        var finish = (FightFinishContext)context!;
        OnAfterClose = finish.OnAfterClose;
        CloseOn(ButtonRole.Ok);
        _ = SetState(StateRole.Coop);
        this.TellResult(finish.BattleResult, finish.HasLeft);
        var opponents = teams.GetOpponents();
        ShowPair(InnerRefRole.PlatePlayerCoop, teams.Self, teams.Teammate, player.Lifes.Value, player.FullLifes.Value);
        // The first and the last opponent are shown, so the list needs at least one entry. With
        // exactly one, both indices would pick the same player and show them twice.
        ShowPair(
            InnerRefRole.PlateOpponentCoop, opponents[0], opponents[^1], player.OpponentLifes.Value, player.FullOpponentLifes.Value);
    }

    private void ShowPair(InnerRefRole role, Player? top, Player? bottom, int lives, int fullLives)
    {
        var plate = GetInnerRef(role)!;
        plate.GetContainer(ContainerRole.PlayerHearts)!.FillHearts(lives, fullLives);
        ShowPlayer(plate.GetInnerRef(InnerRefRole.Top)!, top);
        ShowPlayer(plate.GetInnerRef(InnerRefRole.Bottom)!, bottom);
    }

    private void ShowPlayer(ReferenceView view, Player? shown)
    {
        // A side may lack a player, for example when there is no teammate. The view then stays as
        // it is.
        if (shown == null)
        {
            return;
        }

        view.SetText(TextRole.Name, PlayerText.Literal(shown.Nick));
        view.SetAmount(TextRole.Rating, shown.Rating);
        view.SetText(TextRole.PlayerWinRate, $"{shown.WinRate}%");
        view.GetContainer(ContainerRole.Cards)!.FillWithItems(shown.Deck, static (item, card) =>
        {
            card.Card!.FillView(item, avatarSq: false);
            item.SetText(TextRole.Level, card.LevelIndex + 1);
            // The cards get no click handler here, so their buttons are switched off.
            item.GetButton(ButtonRole.Select)!.Interactable = false;
        });
    }
}
