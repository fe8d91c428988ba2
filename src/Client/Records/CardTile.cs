using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;

namespace Kesh.Client.Records;

internal static class CardTile
{
    /// <summary>
    /// Shows the card's level and its progress to the next one. Returns whether the player can pay for the next upgrade
    /// now.
    /// </summary>
    public static bool ShowLevel(ReferenceView view, CardInfo data, int gold, StateRole highestLevel)
    {
        view.SetText(TextRole.Level, data.LevelIndex + 1);
        if (data.Card?.Rarity?.GetUpgrade(data.LevelIndex) is not { } upgrade)
        {
            view.SetState(highestLevel);
            return false;
        }

        view.SetText(TextRole.Counter, Amount.OfGoal(data.Count, upgrade.CardCost));
        view.SetProgress(SliderRole.Progress, data.Count, Math.Max(1, upgrade.CardCost));
        var isEnough = data.Count >= upgrade.CardCost;
        view.SetState(isEnough ? StateRole.ProgressGreen : StateRole.ProgressBlue);
        var canPay = isEnough && gold >= upgrade.Money;
        if (view.GetImage(ImageRole.Icon) is { } icon)
        {
            icon.Enabled = canPay;
        }

        return canPay;
    }
}
