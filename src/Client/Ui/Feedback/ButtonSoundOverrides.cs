using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.Ui.Views;

namespace Kesh.Client.Ui.Feedback;

/// <summary>
/// Plays the click sounds of a view's buttons. If the sound of a button can't be loaded, the button is silent.
/// </summary>
public sealed class ButtonSoundOverrides(SoundSettings? settings) : ClickSounds<ButtonRole>(settings)
{
    public override SoundActionChainConfig? GetSoundOverride(ButtonRole role) =>
        FindSound(role, out var isAuthored) ?? (isAuthored ? null : DefaultSound);

    protected override void Listen(ReferenceView view)
    {
        foreach (var button in view.Buttons)
        {
            if (!button.IsExported)
            {
                button.Button.Clicking += () => PlayClickSound(button.Role);
            }
        }
    }
}
