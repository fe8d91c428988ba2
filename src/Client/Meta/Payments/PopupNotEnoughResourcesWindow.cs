/*
 * Fills a phrase with the missing amount and its currency glyph, and on Ok closes itself before it
 * runs the callback from the context, which decides where the player goes.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Content.Economy;
using Kesh.Core.Text;

namespace Kesh.Client.Meta.Payments;

/// <summary>Tells the player how much money is missing for a purchase, and leads to where they can get more.</summary>
[UiScreen(ScreenType.PopupNotEnoughResources)]
public sealed class PopupNotEnoughResourcesWindow : Window
{
    protected override void OnOpen(object? context)
    {
        // Any other context becomes the default value: no currency, so the description is empty,
        // and no callback, so Ok merely closes the window.
        var (info, more) = context as NotEnoughResourcesContext? ?? default;
        var phrase = (MoneyId?)info.MoneyType?.Code switch
        {
            MoneyId.Gold => "Not_enough_gold_desc",
            MoneyId.Gems => "Not_enough_diamond_desc",
            _ => null,
        };
        SetText(TextRole.DescriptionFull, phrase == null
            ? ""
            : Storage.GetPhrase(phrase).F($"{info.MoneyType!.GetGlyphId()} {new Amount(info.MoneyToBuy)}"));
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
        OnClick(ButtonRole.Ok, () =>
        {
            CloseSelf();
            more?.Invoke();
        });
    }
}
