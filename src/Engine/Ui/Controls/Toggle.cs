using Kesh.Engine.Input;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui.Controls;

/// <summary>A switch that each click turns on or off.</summary>
public class Toggle : Control, IClicked
{
    private bool _isOn;
    private Node? _mark;

    /// <summary>Raised with the new value.</summary>
    public event Action<bool>? Changed;

    public virtual bool IsOn
    {
        get => _isOn;
        set => Take(value, notify: true);
    }

    /// <summary>Node that is shown while the toggle is on.</summary>
    public Node? Mark
    {
        get => _mark;
        set
        {
            _mark = value;
            ShowMark();
        }
    }

    public virtual void SetIsOnWithoutNotify(bool value) => Take(value, notify: false);

    void IClicked.Clicked(in PointerEvent pointer)
    {
        if (IsUsable)
        {
            OnClick();
        }
    }

    /// <summary>
    /// Called when the player clicks the toggle. Override it to show a click differently from other changes, for
    /// example with an animation.
    /// </summary>
    protected virtual void OnClick() => Take(!_isOn, notify: true);

    private void Take(bool value, bool notify)
    {
        if (_isOn == value)
        {
            return;
        }

        _isOn = value;
        ShowMark();
        if (notify)
        {
            Changed?.Invoke(value);
        }
    }

    private void ShowMark()
    {
        if (_mark != null)
        {
            _mark.ActiveSelf = _isOn;
        }
    }
}
