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

    public BattleErrorQueueAdder(ScreenQueueController queue, AppContext appContext, Storage storage)
    {
        (_queue, _appContext, _storage) = (queue, appContext, storage);
        _subscription = Streams.Subscribe<BattleErrorType>(UiEvent.EnqueueBattleError, OnError);
    }

    public bool TryEnqueue()
    {
        if (_appContext.BattleError is { } error)
        {
            var alert = new AlertContext
            {
                Title = _storage.GetPhrase("ErrorSameId_PopupTitle"),
                Description = _storage.GetBattleErrorDescription(error),

                // The queue may be cleared before the popup opens, or a reload of the game may close it.
                OnRead = () => _appContext.BattleError = null,
            };
            _queue.Add(ScreenType.PopupAlert, alert, () => _appContext.BattleError == error);
        }

        return false;
    }

    public void Dispose() => _subscription.Dispose();

    private void OnError(BattleErrorType error)
    {
        _appContext.BattleError = error;
        if (_appContext.AppPhase.Value == AppPhase.Base)
        {
            TryEnqueue();
        }
    }
}
