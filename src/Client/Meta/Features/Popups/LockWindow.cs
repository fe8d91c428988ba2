using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>Stops the player from using the game and tells them why. The player can't close it.</summary>
[UiScreen(ScreenType.LockScreen)]
public sealed class LockWindow : Window
{
    protected override void OnOpen(object? context)
    {
        if (context is Context lockContext)
        {
            SetText(TextRole.Description, lockContext.Message);
        }
    }

    public sealed class Context
    {
        public string? Message { get; set; }
    }
}
