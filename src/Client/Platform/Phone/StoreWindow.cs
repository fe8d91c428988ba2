using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Platform.Phone;

/// <param name="Product">Name of the product.</param>
/// <param name="Left">The player's remaining play money.</param>
/// <param name="OnAnswer">Called once, with whether the player buys the product.</param>
public sealed record StoreQuestion(string Product, string Price, string Left, Action<bool> OnAnswer);

/// <summary>Asks the player to confirm a purchase in the phone's store.</summary>
[UiScreen(ScreenType.PhoneStore)]
public sealed class StoreWindow : Window
{
    protected override bool AnswersAtSceneEnd => true;

    protected override void OnOpen(object? context)
    {
        var question = context as StoreQuestion ?? new StoreQuestion("", "", "", static _ => { });
        var isBought = false;
        SetText(TextRole.Description, question.Product);
        SetText(TextRole.Price, question.Price);
        SetTextValues(TextRole.Count, question.Left);
        OnAfterClose = () => question.OnAnswer(isBought);
        OnClick(ButtonRole.Ok, () =>
        {
            isBought = true;
            CloseSelf();
        });
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
    }
}
