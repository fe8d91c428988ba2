using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Meta.Features.Settings;

/// <summary>
/// Asks whether the player really wants to delete their account. The context is the number of days in which they can
/// change their mind.
/// </summary>
[UiScreen(ScreenType.PopupDeleteAccount)]
public sealed class PopupDeleteAccountWindow : Window
{
    /// <summary>Whether the player has confirmed the deletion.</summary>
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
