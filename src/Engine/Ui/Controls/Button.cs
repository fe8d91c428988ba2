using Kesh.Engine.Input;

namespace Kesh.Engine.Ui.Controls;

public sealed class Button : Control, IClicked
{
    /// <summary>Raised before <see cref="Clicked"/>, for sounds and others that only accompany the click.</summary>
    public event Action? Clicking;

    public event Action? Clicked;

    /// <summary>
    /// Raised after <see cref="Clicked"/>, for code that only watches what the player does, such as the tutorial.
    /// </summary>
    public event Action? Watched;

    /// <summary>
    /// Whether the button neither lights up nor sounds while nothing handles its clicks. Otherwise, players would
    /// expect something to happen. <see cref="Watched"/> is still raised.
    /// </summary>
    public bool NeedsHandler { get; init; }

    /// <summary>
    /// Whether the button needs a handler but has none, neither here nor in <see cref="PointerEvents"/> of its node.
    /// </summary>
    public bool IsIdle => NeedsHandler && Clicked == null && Node.Get<PointerEvents>() is not { HasHandler: true };

    public override bool Reacts => IsUsable && !IsIdle;

    /// <summary>
    /// Raises <see cref="Clicked"/> if the button can be used. Handlers of <see cref="PointerEvents"/> on the same node
    /// aren't called.
    /// </summary>
    public void Click()
    {
        if (IsUsable)
        {
            // A handler may close the window, and then nothing watches the button any more.
            var watched = Watched;
            Clicking?.Invoke();
            Clicked?.Invoke();
            watched?.Invoke();
        }
    }

    void IClicked.Clicked(in PointerEvent pointer)
    {
        if (!IsIdle)
        {
            Click();
        }
        else if (IsUsable)
        {
            Watched?.Invoke();
        }
    }
}
