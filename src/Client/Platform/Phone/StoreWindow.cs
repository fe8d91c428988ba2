using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Platform.Phone;

/// <param name="Product">What is to be bought.</param>
/// <param name="Price">What it costs.</param>
/// <param name="Left">What the player has in his pocket.</param>
/// <param name="OnAnswer">Called once.</param>
public sealed record StoreQuestion(string Product, string Price, string Left, Action<bool> OnAnswer);

/// <summary>The phone's till.</summary>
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
