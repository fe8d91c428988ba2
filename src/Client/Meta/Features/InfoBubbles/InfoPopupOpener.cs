using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Features.InfoBubbles;

/// <summary>
/// Opens info bubbles. The touch that closes a bubble may end on the button that opened it: that doesn't open it again.
/// </summary>
public sealed class InfoPopupOpener : ITickable, IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];
    private readonly Stage _stage;
    private UiRect? _anchor;
    private UiRect? _resetAnchor;
    private bool _isPolling;

    public InfoPopupOpener(Stage stage)
    {
        _stage = stage;
        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe<AbstractInfoBubbleContext>(UiEvent.OpenInfoPopup, OnOpen),
            Streams.Subscribe<AbstractInfoBubbleContext>(UiEvent.CloseInfoBubble, OnClose));
    }

    public void Tick()
    {
        if (_isPolling && _stage.Pointers.Touch == null)
        {
            Reset();
        }
    }

    public void Dispose() => _subscriptions.Dispose();

    private void OnOpen(AbstractInfoBubbleContext context)
    {
        if (context.Anchor is { } anchor && anchor != _anchor)
        {
            _anchor = anchor;
            ScreenType.InfoBubble.Open(context);
        }
    }

    private void OnClose(AbstractInfoBubbleContext context)
    {
        _resetAnchor = context.Anchor;
        _isPolling = _stage.Pointers.Touch != null;
        if (!_isPolling)
        {
            Reset();
        }
    }

    private void Reset()
    {
        _isPolling = false;
        if (_resetAnchor == _anchor)
        {
            _anchor = null;
        }
    }
}
