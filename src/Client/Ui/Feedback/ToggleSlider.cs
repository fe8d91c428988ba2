using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Ui.Controls;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Feedback;

/// <summary>
/// A switch that slides when the player clicks it, and jumps when a key or code changes it. Its view needs the states
/// <see cref="StateRole.Active"/> and <see cref="StateRole.Inactive"/> for sliding, and
/// <see cref="StateRole.Unlocked"/> and <see cref="StateRole.Locked"/> for jumping.
/// </summary>
public sealed class ToggleSlider : Toggle
{
    private ReferenceView? _refs;

    /// <summary>Raised with the new value when the switch has stopped moving.</summary>
    public event Action<bool>? OnValueCommit;

    public ReferenceView Refs => _refs ??= Node.Get<ReferenceView>()!;

    public override bool IsOn
    {
        get => base.IsOn;
        set
        {
            if (value != base.IsOn)
            {
                SetToggleState(value, animate: false, notify: true);
                base.IsOn = value;
            }
        }
    }

    public override void SetIsOnWithoutNotify(bool value)
    {
        SetToggleState(value, animate: false, notify: false);
        base.SetIsOnWithoutNotify(value);
    }

    /// <summary>Called when the player flips the switch with a key. Changes the value without an animation.</summary>
    public void Submit()
    {
        SetToggleState(!IsOn, animate: false, notify: true);
        base.OnClick();
    }

    protected override void OnClick()
    {
        SetToggleState(!IsOn, animate: true, notify: true);
        base.OnClick();
    }

    private void SetToggleState(bool value, bool animate, bool notify)
    {
        if (animate)
        {
            Slide(value, notify).Forget("#ui# A switch");
            return;
        }

        Refs.SetState(value ? StateRole.Unlocked : StateRole.Locked);
        if (notify)
        {
            OnValueCommit?.Invoke(value);
        }
    }

    private async Task Slide(bool value, bool notify)
    {
        await Refs.SetState(value ? StateRole.Active : StateRole.Inactive);
        if (notify)
        {
            OnValueCommit?.Invoke(value);
        }
    }
}
