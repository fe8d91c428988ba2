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

    /// <summary>Number of changes so far. A slide that has ended reports its value only if no other followed.</summary>
    private int _changes;

    /// <summary>
    /// Raised with the new value when the switch has stopped moving. If the player clicks several times in a row, it is
    /// raised once, with the last value.
    /// </summary>
    public event Action<bool>? OnValueCommit;

    public ReferenceView Refs => _refs ??= Node.Get<ReferenceView>()!;

    public override bool IsOn
    {
        get => base.IsOn;
        set
        {
            if (value != base.IsOn)
            {
                _changes++;
                Jump(value);
                OnValueCommit?.Invoke(value);
                base.IsOn = value;
            }
        }
    }

    public override void SetIsOnWithoutNotify(bool value)
    {
        Jump(value);
        base.SetIsOnWithoutNotify(value);
    }

    /// <summary>Called when the player flips the switch with a key. Changes the value without an animation.</summary>
    public void Submit() => IsOn = !IsOn;

    protected override void OnClick()
    {
        var value = !IsOn;
        Slide(value).Forget("#ui# A switch");
        base.IsOn = value;
    }

    private void Jump(bool value) => Refs.SetState(value ? StateRole.Unlocked : StateRole.Locked);

    private async Task Slide(bool value)
    {
        var change = ++_changes;
        await Refs.SetState(value ? StateRole.Active : StateRole.Inactive);
        if (change == _changes)
        {
            OnValueCommit?.Invoke(value);
        }
    }
}
