using Kesh.Runtime;
using Kesh.Server.Game;

namespace Kesh.Server.Accounts;

/// <summary>
/// Looks after the players' data while a server runs: deletes the players who asked for it, and renews the copy of the
/// data. Only deletions keep the game server from answering commands meanwhile.
/// </summary>
internal sealed class DataUpkeep : IDisposable
{
    private static readonly TimeSpan Pause = TimeSpan.FromHours(1);

    private readonly Lock _gate = new();
    private readonly GameServer _game;
    private readonly DataCopy? _copy;
    private readonly TimeSpan _timeToThink;
    private readonly TimeProvider _clock;
    private readonly Timer _timer;

    /// <summary>Whether the copy may still contain deleted players.</summary>
    private bool _hasDeletedInCopy;

    private bool _isClosed;

    /// <summary>
    /// Deletes players at once. The copy is renewed in the background, because players needn't wait for it.
    /// </summary>
    /// <param name="dataFile">Null if the data are only in memory.</param>
    /// <param name="timeToThink">The time that players have to cancel their deletion.</param>
    public DataUpkeep(GameServer game, string? dataFile, TimeSpan timeToThink, TimeProvider clock)
    {
        (_game, _timeToThink, _clock) = (game, timeToThink, clock);
        _copy = dataFile == null ? null : new DataCopy(dataFile);
        _hasDeletedInCopy = game.DeletePlayers(timeToThink);
        _timer = new Timer(_ => Run(), null, TimeSpan.Zero, Pause);
    }

    /// <summary>Does what is due. Called after the start, and then every hour.</summary>
    public void Run()
    {
        lock (_gate)
        {
            if (_isClosed)
            {
                return;
            }

            _hasDeletedInCopy |= _game.DeletePlayers(_timeToThink);
            if (_copy == null)
            {
                return;
            }

            try
            {
                var now = _clock.GetUtcNow();
                _hasDeletedInCopy |= _copy.HasDeleted();
                if (_hasDeletedInCopy)
                {
                    _hasDeletedInCopy = !_copy.WipeDeleted(now);
                }
                else
                {
                    _copy.Make(now);
                }
            }
            catch (Exception error)
            {
                Log.Error("#server# The copy of the players' data couldn't be renewed", error);
            }
        }
    }

    /// <summary>
    /// Waits until a copy that is being made is complete, because another server may use the files next.
    /// </summary>
    public void Dispose()
    {
        _timer.Dispose();
        lock (_gate)
        {
            _isClosed = true;
        }
    }
}
