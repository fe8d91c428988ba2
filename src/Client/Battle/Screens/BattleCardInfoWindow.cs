/*
 * Fills one window from a context that holds either a special cell or a card with its level and
 * buff. OnOpen picks the branch, and a cell takes precedence over a card. ShowCard fills the stats
 * and the card picture, and leaves the description and buff grid to ShowAbilities. Once open, the
 * window also closes itself when the app loses focus or is paused.
 */
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content.Battle;
using Kesh.Core.Events;
using Kesh.Core.Formulas;

namespace Kesh.Client.Battle.Screens;

/// <summary>Shows the details of a card, a unit or a special cell during a long press.</summary>
[UiScreen(ScreenType.BattleCardInfo)]
public sealed class BattleCardInfoWindow(FormulaManager formulas) : Window
{
    protected override void OnOpen(object? context)
    {
        var info = (BattleCardInfoContext)context!;
        if (info.SpecialCell is { } cell)
        {
            ShowCell(cell);
        }
        else
        {
            ShowCard(info);
        }

        // The two events have opposite senses: focus is negated because true means the player is
        // here, while true for paused already means away.
        WhileOpened.Add(Streams.Subscribe<bool>(UiEvent.AppFocusChanged, hasFocus => CloseIf(!hasFocus)));
        WhileOpened.Add(Streams.Subscribe<bool>(UiEvent.AppPausedChanged, CloseIf));
    }

    private void CloseIf(bool isAway)
    {
        if (isAway)
        {
            CloseSelf();
        }
    }

    private void ShowCell(SpecialCells cell)
    {
        _ = SetState(StateRole.CellInfo);
        GetInnerRef(InnerRefRole.SpecialCellIcon)!.SetImage(ImageRole.Icon, cell.Icon);
        SetText(TextRole.CellInfoTitle, cell.Title);
        SetText(TextRole.SpecialCellDesc, cell.Description);
    }

    private void ShowCard(BattleCardInfoContext info)
    {
        var (card, level) = (info.Card, info.LevelIndex);
        _ = SetState(StateRole.UnitInfo);
        // The buff look depends on the number of buffs, but the numbers below are multiplied by
        // BuffFactor in either case.
        _ = SetState(info.BuffCount > 0 ? StateRole.Buff : StateRole.Reset);
        if (card.Rarity is { } rarity)
        {
            // Buffed stats are rounded down: a factor of 1.5 on a damage of 25 gives 37.5, shown
            // as 37. Without a rarity, damage, hit points and the rarity title are not set at all.
            SetAmount(TextRole.StatDamage, (int)MathF.Floor(info.BuffFactor * rarity.GetCurrentDamage(card, level)));
            SetAmount(TextRole.StatHp, (int)MathF.Floor(info.BuffFactor * rarity.GetCurrentHp(card, level)));
            SetText(TextRole.CardRarity, rarity.Title);
            _ = SetState(rarity.GetTextStateRole());
        }

        // Hit points are hidden only if the view options say so; a card without view options shows
        // them.
        GetObject(ObjectRole.StatHp)!.ActiveSelf = card.ViewOptions is not { HideHp: true };
        SetText(TextRole.StatSpeed, card.Storage.GetFormattedNumber(card.Speed));
        SetText(TextRole.StatRange, card.Storage.GetFormattedNumber(card.AttackDistance));
        SetText(TextRole.Title, card.Title);
        ShowAbilities(card, level);
        var view = GetInnerRef(InnerRefRole.Card)!;
        view.Node.Get<CardView>()!.SetData(new CardInfo(card) { LevelIndex = level });
        _ = view.SetState(StateRole.ProgressDisabled);
        _ = view.SetState(StateRole.ShowLevel);
        // The layout is rebuilt last, because the texts and states set above can change the size
        // of the content.
        Rect.RebuildLayout();
    }

    private void ShowAbilities(Cards card, int level)
    {
        SetText(TextRole.Description, card.DescribeUse(level, formulas));
        _ = SetState(card.Buffs.Count > 0 ? StateRole.ShowSpecialCellsRow : StateRole.HideSpecialCellsRow);
        // The factor is shown as a whole percentage, so 0.25 becomes 25.
        SetTextValues(TextRole.Info, MathF.Round(card.BuffFactor * 100f));
        GetContainer(ContainerRole.Items)!.FillWithItems(BuffGrid.GetCells(card), static (cell, state) => cell.SetState(state));
    }
}
