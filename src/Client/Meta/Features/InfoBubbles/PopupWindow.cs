using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Engine.Tree;

namespace Kesh.Client.Meta.Features.InfoBubbles;

/// <summary>Base class of windows that a <see cref="PopupOpener{T}"/> opens. The next touch closes them.</summary>
/// <typeparam name="T">What the window explains.</typeparam>
/// <param name="closed">
/// Event that reports that the window has closed. Without it, the opener wouldn't open the window for the same element
/// again.
/// </param>
public abstract class PopupWindow<T>(UiEvent closed) : Window, IUpdated
    where T : class
{
    private int _touches;
    private bool _isClosing;

    /// <summary>What the window explains; null while it is closed.</summary>
    protected T? Context { get; private set; }

    public void Update()
    {
        if (Context == null)
        {
            return;
        }

        if (_isClosing)
        {
            CloseSelf();
            return;
        }

        // Count the touches instead of waiting for one that begins. A click that is shorter than a frame opens the
        // window before it is reported as a touch.
        _isClosing = Stage.Pointers.TouchesBegun != _touches;
        UpdateContent();
    }

    protected sealed override void OnOpen(object? context)
    {
        Context = (T)context!;
        (_touches, _isClosing) = (Stage.Pointers.TouchesBegun, false);
        Show(Context);
    }

    protected sealed override void OnClose()
    {
        if (Context is { } context)
        {
            Context = null;
            Streams.Raise(closed, context);
        }
    }

    protected abstract void Show(T context);

    /// <summary>Called every frame while the window is open.</summary>
    protected virtual void UpdateContent()
    {
    }
}
