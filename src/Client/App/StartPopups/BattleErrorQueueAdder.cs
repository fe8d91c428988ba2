using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Events;

namespace Kesh.Client.App.StartPopups;

/// <summary>Shows why a battle was aborted or couldn't start. This popup doesn't delay the tutorial.</summary>
public sealed class BattleErrorQueueAdder : IScreenQueueAdder, IDisposable
{
    private readonly ScreenQueueController _queue;
    private readonly Storage _storage;
    private readonly IDisposable _subscription;
    private BattleErrorType? _error;

    public BattleErrorQueueAdder(ScreenQueueController queue, Storage storage)
    {
        (_queue, _storage) = (queue, storage);
        _subscription = Streams.Subscribe<BattleErrorType>(UiEvent.EnqueueBattleError, error => _error = error);
    }

    public bool TryEnqueue()
    {
        if (_error is { } error)
        {
            _error = null;
            _queue.Add(ScreenType.PopupAlert, new AlertContext
            {
                Title = _storage.GetPhrase("ErrorSameId_PopupTitle"),
                Description = _storage.GetBattleErrorDescription(error),
            });
        }

        return false;
    }

    public void Dispose() => _subscription.Dispose();
}
