using Kesh.Engine.Input;

namespace Kesh.Engine.Ui.Controls;

public sealed class Button : Control, IClicked
{
    public event Action? Clicked;

    /// <summary>Does the same as a click by the player, if the button can be used.</summary>
    public void Click()
    {
        if (IsUsable)
        {
            Clicked?.Invoke();
        }
    }

    void IClicked.Clicked(in PointerEvent pointer) => Click();
}
