using Kesh.Client.Foundation;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Events;

namespace Kesh.Client.App.StartPopups;

/// <summary>
/// Shows why a battle was aborted or couldn't start. If the player is at home, the popup appears at once. It doesn't
/// delay the tutorial.
/// </summary>
public sealed class BattleErrorQueueAdder : IScreenQueueAdder, IDisposable
{
    private readonly ScreenQueueController _queue;
    private readonly AppContext _appContext;
    private readonly Storage _storage;
    private readonly IDisposable _subscription;
    private BattleErrorType? _error;

    public BattleErrorQueueAdder(ScreenQueueController queue, AppContext appContext, Storage storage)
    {
        (_queue, _appContext, _storage) = (queue, appContext, storage);
        _subscription = Streams.Subscribe<BattleErrorType>(UiEvent.EnqueueBattleError, OnError);
    }

    public bool TryEnqueue()
    {
        if (_error is { } error)
        {
            var alert = new AlertContext
            {
                Title = _storage.GetPhrase("ErrorSameId_PopupTitle"),
                Description = _storage.GetBattleErrorDescription(error),
            };
            _queue.Add(ScreenType.PopupAlert, alert, () => TryTake(error));
        }

        return false;
    }

    public void Dispose() => _subscription.Dispose();

    private void OnError(BattleErrorType error)
    {
        _error = error;
        if (_appContext.AppPhase.Value == AppPhase.Base)
        {
            TryEnqueue();
        }
    }

    /// <summary>
    /// Marks the error as shown when its popup opens. Marking it when it is queued would be too early, because the
    /// queue may be cleared before the popup opens.
    /// </summary>
    private bool TryTake(BattleErrorType error)
    {
        if (_error != error)
        {
            return false;
        }

        _error = null;
        return true;
    }
}
