using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Meta.Features.Settings;

/// <summary>Asks whether the player really wants to be deleted. Opens with the number of days that he has to change his mind.</summary>
[UiScreen(ScreenType.PopupDeleteAccount)]
public sealed class PopupDeleteAccountWindow : Window
{
    /// <summary>He does.</summary>
    public bool IsDeleting { get; private set; }

    protected override void OnOpen(object? context)
    {
        IsDeleting = false;
        CloseOn(ButtonRole.Cancel, ButtonRole.Back, ButtonRole.Exit);
        OnClick(ButtonRole.DeleteAccount, () =>
        {
            IsDeleting = true;
            CloseSelf();
        });
        SetTextValues(TextRole.Description, context);
    }
}
