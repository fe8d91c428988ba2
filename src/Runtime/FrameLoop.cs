namespace Kesh.Runtime;

/// <summary>
/// Runs frames one after another. Its owner, such as the window or a test, calls <see cref="Step"/> for each, on the
/// thread that created the loop or has taken it over with <see cref="Enter"/>.
/// </summary>
public sealed class FrameLoop : IDisposable
{
    [ThreadStatic]
    private static FrameLoop? _current;

    private readonly PhaseList[] _phases = [new(), new(), new(), new(), new()];
    private SynchronizationContext? _before;
    private FrameLoop? _outer;

    public FrameLoop()
    {
        Waits = new FrameWaits(this);
        Enter();
    }

    /// <summary>The loop of this thread. Throws if the thread has none.</summary>
    public static FrameLoop Current =>
        _current ?? throw new InvalidOperationException("This thread has no frame loop: only the main thread may do this.");

    /// <summary>
    /// Number of the frame that this thread's loop is running, for log lines; 0 if the thread has no loop.
    /// </summary>
    public static int CurrentFrame => _current?.Clock.FrameCount ?? 0;

    public FrameClock Clock { get; } = new();

    public MainThread Main { get; } = new();

    public FrameWaits Waits { get; }

    /// <summary>
    /// Whether something depends on frequent frames even if the player doesn't see them, such as a fight that is heard.
    /// Each frame begins with false, so set it in every frame.
    /// </summary>
    public bool IsBusy { get; set; }

    /// <summary>
    /// Makes the calling thread the one that runs the loop. Call <see cref="Leave"/> on the previous one before.
    /// </summary>
    public void Enter()
    {
        (_before, _outer) = (SynchronizationContext.Current, _current);
        SynchronizationContext.SetSynchronizationContext(Main);
        _current = this;
        Main.MoveHere();
    }

    /// <summary>Ends the calling thread's work for the loop, so that another thread can take over.</summary>
    public void Leave()
    {
        if (ReferenceEquals(_current, this))
        {
            _current = _outer;
            SynchronizationContext.SetSynchronizationContext(_before);
        }
    }

    /// <summary>
    /// Calls the action in this phase of every frame until the result is disposed. Actions run in the order in which
    /// they were added.
    /// </summary>
    public IDisposable Every(FramePhase phase, Action action) => _phases[(int)phase].Add(action);

    /// <summary>
    /// Runs one whole frame. <paramref name="realSeconds"/> is the real time since the previous frame.
    /// </summary>
    public void Step(double realSeconds)
    {
        Clock.Advance(realSeconds);
        Run();
    }

    /// <summary>
    /// Runs one whole frame that the player doesn't see. The time stands still, so that they miss nothing.
    /// </summary>
    /// <param name="realSeconds">Real time since the previous frame. It only counts for measurements.</param>
    public void StepUnseen(double realSeconds)
    {
        Clock.AdvanceUnseen(realSeconds);
        Run();
    }

    public void Dispose()
    {
        Waits.CancelAll();
        Leave();
    }

    private void Run()
    {
        IsBusy = false;
        Main.Drain();
        _phases[(int)FramePhase.Update].Run();
        Waits.RunFramePhase();
        _phases[(int)FramePhase.Routines].Run();
        _phases[(int)FramePhase.LateUpdate].Run();
        _phases[(int)FramePhase.Draw].Run();
        _phases[(int)FramePhase.EndOfFrame].Run();
        Waits.RunEndOfFrame();
    }

    private sealed class PhaseList
    {
        private readonly List<Entry?> _entries = [];
        private bool _holes;

        public IDisposable Add(Action action)
        {
            var entry = new Entry(this, action);
            _entries.Add(entry);
            return entry;
        }

        public void Run()
        {
            // Actions that are added while the phase runs start in the next frame.
            var count = _entries.Count;
            for (var i = 0; i < count; i++)
            {
                if (_entries[i] is not { } entry)
                {
                    continue;
                }

                try
                {
                    entry.Action();
                }
                catch (Exception error)
                {
                    Log.Error("#app# A step of the frame failed", error);
                }
            }

            if (_holes)
            {
                _entries.RemoveAll(static e => e == null);
                _holes = false;
            }
        }

        private sealed class Entry(PhaseList list, Action action) : IDisposable
        {
            public Action Action => action;

            public void Dispose()
            {
                var at = list._entries.IndexOf(this);
                if (at >= 0)
                {
                    list._entries[at] = null;
                    list._holes = true;
                }
            }
        }
    }
}
