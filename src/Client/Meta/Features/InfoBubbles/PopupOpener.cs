/*
 * Opens a popup on one event and, on another, forgets which element it belonged to. The remembered
 * anchor makes OnOpen ignore a repeated request for the same element. OnClose clears it at once if
 * nothing is touching the screen; otherwise Tick clears it after the touch ends, so that the click
 * that closed the popup can't reopen it.
 */
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Features.InfoBubbles;

/// <summary>
/// Opens popups with a short explanation. A second click on the same button closes the popup instead of opening it
/// again.
/// </summary>
public abstract class PopupOpener<T> : ITickable, IDisposable
    where T : class
{
    private readonly CompositeDisposable _subscriptions = [];
    private readonly Stage _stage;
    private readonly ScreenType _screen;
    private UiRect? _anchor;
    private UiRect? _resetAnchor;
    private bool _isPolling;

    protected PopupOpener(Stage stage, ScreenType screen, UiEvent open, UiEvent close)
    {
        (_stage, _screen) = (stage, screen);
        Streams.AddRange(_subscriptions, Streams.Subscribe<T>(open, OnOpen), Streams.Subscribe<T>(close, OnClose));
    }

    public void Tick()
    {
        if (_isPolling && _stage.Pointers.Touch == null)
        {
            Reset();
        }
    }

    public void Dispose()
    {
        _subscriptions.Dispose();
        GC.SuppressFinalize(this);
    }

    protected abstract UiRect? GetAnchor(T context);

    protected virtual ScreenType GetScreen(T context) => _screen;

    private void OnOpen(T context)
    {
        // A context without an anchor opens nothing.
        if (GetAnchor(context) is { } anchor && anchor != _anchor)
        {
            _anchor = anchor;
            GetScreen(context).Open(context);
        }
    }

    private void OnClose(T context)
    {
        _resetAnchor = GetAnchor(context);
        _isPolling = _stage.Pointers.Touch != null;
        if (!_isPolling)
        {
            Reset();
        }
    }

    private void Reset()
    {
        _isPolling = false;
        // If a popup for another element opened while the touch lasted, the anchors differ and the
        // newer one must stay.
        if (_resetAnchor == _anchor)
        {
            _anchor = null;
        }
    }
}
