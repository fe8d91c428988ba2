using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.Ui.Views;
using R3;

namespace Kesh.Client.Ui.Feedback;

/// <summary>
/// Plays the sounds of a view's toggles when they have stopped moving. If a toggle's own sound can't be loaded, the
/// common click sound is played.
/// </summary>
public sealed class ToggleSoundOverrides(SoundSettings? settings) : ClickSounds<ToggleRole>(settings)
{
    public override void PlayClickSound(ToggleRole role)
    {
        if (IsRunning)
        {
            Play(GetSoundOverride(role) ?? DefaultSound);
        }
    }

    protected override void Listen(ReferenceView view)
    {
        foreach (var toggle in view.Toggles)
        {
            toggle.Toggle.OnNextCommitAsObservable().Subscribe(_ => PlayClickSound(toggle.Role));
        }
    }
}
