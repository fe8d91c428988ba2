using Kesh.Engine.Input;

namespace Kesh.Engine.Ui.Controls;

public sealed class Button : Control, IClicked
{
    public event Action? Clicked;

    /// <summary>
    /// Raises <see cref="Clicked"/> if the button can be used. Handlers of <see cref="PointerEvents"/> on the same node
    /// aren't called.
    /// </summary>
    public void Click()
    {
        if (IsUsable)
        {
            Clicked?.Invoke();
        }
    }

    void IClicked.Clicked(in PointerEvent pointer) => Click();
}
