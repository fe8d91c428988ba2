using Kesh.Runtime;

namespace Kesh.Server.Game;

/// <summary>What to do for each command, by its name on the wire.</summary>
public sealed class CommandTable
{
    private readonly Dictionary<string, Action<Call>> _handlers = [];
    private readonly HashSet<string> _keptByGames = [];

    public IReadOnlyCollection<string> Names => _handlers.Keys;

    public void Add(string name, Action<Call> handler) => _handlers.Add(name, handler);

    /// <summary>
    /// For commands that games keep on disk until they are answered: they may come again in another run, under another
    /// number, and are known by what they say.
    /// </summary>
    public void AddKept(string name, Action<Call> handler)
    {
        Add(name, handler);
        _keptByGames.Add(name);
    }

    public bool IsKept(string name) => _keptByGames.Contains(name);

    /// <summary>
    /// A command without a handler is answered all the same: the game sends nothing more until it is.
    /// </summary>
    public void Run(string name, Call call)
    {
        if (_handlers.TryGetValue(name, out var handler))
        {
            handler(call);
        }
        else
        {
            Log.Error($"#server# There is no command {name}");
        }
    }
}
