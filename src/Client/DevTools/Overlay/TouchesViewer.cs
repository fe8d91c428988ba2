/*
 * Toggles a touch marker by the ShowTouches event and moves it while the game ticks. Initialize
 * subscribes a handler that flips the flag and hides the marker. Tick does nothing while the flag
 * is off; otherwise it creates the marker at the first touch and then reuses it. Dispose ends the
 * subscription.
 */
using System.Numerics;
using Kesh.Core.Events;
using Kesh.Engine.Input;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.DevTools.Overlay;

/// <summary>Shows where the first finger or the mouse button is down, for videos of the game.</summary>
public sealed class TouchesViewer(Stage stage, SceneManager scenes) : IInitializable, ITickable, IDisposable
{
    private const float Size = 90f;

    private IDisposable? _subscription;
    private UiRect? _marker;
    private bool _isEnabled;

    public void Initialize() => _subscription = Streams.Subscribe(UiEvent.ShowTouches, () =>
    {
        _isEnabled = !_isEnabled;
        _marker?.Node.ActiveSelf = false;
    });

    public void Tick()
    {
        if (!_isEnabled)
        {
            return;
        }

        // An ended touch counts as none, so the marker is hidden in that same tick.
        var touch = stage.Pointers.Touch is { Phase: not TouchPhase.Ended } held ? held : (Touch?)null;
        if (touch is { Position: var position })
        {
            _marker ??= Create();
            // Converts to canvas units: with a scale factor of 2, a touch at 300 puts the marker
            // at 150.
            _marker.AnchoredPosition = position / _marker.Node.GetInParents<Canvas>()!.Root.ScaleFactor;
        }

        _marker?.Node.ActiveSelf = touch != null;
    }

    public void Dispose() => _subscription?.Dispose();

    private UiRect Create()
    {
        var marker = UiRect.Create("Touch", OverlayCanvas.Create("Touches", scenes.Lasting).Parent).Place(Vector2.Zero, new Vector2(Size));
        marker.Pivot = new Vector2(0.5f);
        marker.Node.Add(new Image { Sprite = stage.Art.Find("ui/dot-on"), IsTouchable = false });
        return marker;
    }
}
