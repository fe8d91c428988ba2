namespace Kesh.Runtime;

/// <summary>
/// Keeps players from opening the game twice. The second game would take the player over and cost them their running
/// duel, so it calls the first one instead, which then shows its window.
/// </summary>
/// <remarks>
/// The first game locks a file in the player's folder, and the system frees it however the game ends. The call is
/// another file there. The first game deletes it to answer. If it doesn't answer, the second game locks the next file
/// instead, so that only one of several games that lose patience opens a window.
/// </remarks>
public sealed class OneWindow : IDisposable
{
    /// <summary>How long a game waits for an answer. The other game may hang.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(2);

    /// <summary>
    /// How long others wait for a game that is still starting, after its latest sign of life. On a slow or busy
    /// machine, it may be busy for many seconds before it can answer.
    /// </summary>
    private static readonly TimeSpan PatienceAtStart = TimeSpan.FromSeconds(15);

    private readonly string _file;
    private readonly TimeProvider _clock;

    /// <summary>The locked files, in order. Null for a file that another game has locked.</summary>
    private readonly List<FileStream?> _locks = [null];

    private TimeSpan _patience;

    /// <summary>When this game has called the other one; null if it hasn't.</summary>
    private long? _called;

    /// <param name="folder">The player's folder.</param>
    /// <param name="place">
    /// Where the window opens, such as the name of the display. There can be one window in each place.
    /// </param>
    /// <param name="clock">Clock for the waits.</param>
    public OneWindow(string folder, string place, TimeProvider clock)
    {
        var name = string.Concat(place.Select(static c => char.IsAsciiLetterOrDigit(c) ? c : '-')).Trim('-');
        _file = Path.Combine(folder, $"window-{name}");
        _clock = clock;
    }

    /// <summary>Whether another game has answered, so that this one isn't needed.</summary>
    public bool IsElsewhere { get; private set; }

    /// <summary>Index of the lock that this game wants. The games that have the earlier ones don't answer.</summary>
    private int Last => _locks.Count - 1;

    /// <summary>
    /// Calls the other game if there is one. Returns whether it may still answer, so that this has to be called again
    /// after a moment. When it returns false, open the window unless it <see cref="IsElsewhere"/>.
    /// </summary>
    public bool MustWait()
    {
        if (TryLock(Last))
        {
            GiveSign(Last);

            // This can be a call from an earlier session. If it is a new one, that game can end, too.
            _ = PatientFile.TryDelete(CallFile(Last));
            return false;
        }

        if (_called == null)
        {
            return TryCall();
        }

        IsElsewhere = !File.Exists(CallFile(Last));
        if (IsElsewhere || _clock.GetElapsedTime(_called.Value) < _patience)
        {
            return !IsElsewhere;
        }

        Log.Warning("#app# The game is already open, but it doesn't answer");
        _ = PatientFile.TryDelete(CallFile(Last));
        _locks.Add(null);
        _called = null;
        return MustWait();
    }

    /// <summary>
    /// Whether another game has called this one, so that it has to show its window. Answers the call. Takes a few
    /// microseconds.
    /// </summary>
    /// <param name="isStarting">Whether other games should be more patient with this one.</param>
    public bool TakeCall(bool isStarting)
    {
        var isCalled = false;
        for (var place = 0; place < _locks.Count; place++)
        {
            // A game that didn't answer still has its lock until it ends. Answer in its place.
            if (TryLock(place) && isStarting)
            {
                GiveSign(place);
            }

            isCalled |= File.Exists(CallFile(place)) && PatientFile.TryDelete(CallFile(place));
        }

        return isCalled;
    }

    public void Dispose() => _locks.ForEach(static file => file?.Dispose());

    private string LockFile(int place) => place == 0 ? $"{_file}.lock" : $"{_file}.{place + 1}.lock";

    private string CallFile(int place) => Path.ChangeExtension(LockFile(place), ".call");

    private bool TryLock(int place)
    {
        try
        {
            _locks[place] ??= new FileStream(LockFile(place), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
            return true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    /// <summary>Shows other games that this one is starting and doesn't hang.</summary>
    private void GiveSign(int place)
    {
        try
        {
            File.SetLastWriteTimeUtc(_locks[place]!.SafeFileHandle, _clock.GetUtcNow().UtcDateTime);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // The disk can't store the time. Other games are less patient then.
        }
    }

    private bool TryCall()
    {
        try
        {
            PatientFile.Open(CallFile(Last), FileMode.OpenOrCreate, FileAccess.Write, FileShare.ReadWrite | FileShare.Delete).Dispose();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"#app# Can't find out whether the game is already open: {error.Message}");
            return false;
        }

        _called = _clock.GetTimestamp();
        var silence = _clock.GetUtcNow() - File.GetLastWriteTimeUtc(LockFile(Last));
        var start = PatienceAtStart - (silence > TimeSpan.Zero ? silence : TimeSpan.Zero);
        _patience = start > Patience ? start : Patience;
        return true;
    }
}
