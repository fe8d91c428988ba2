using Kesh.Runtime;

namespace Kesh.Server.Game;

/// <summary>The handlers of commands, by the commands' names in the protocol.</summary>
public sealed class CommandTable
{
    private readonly Dictionary<string, Action<Call>> _handlers = [];
    private readonly HashSet<string> _keptByGames = [];

    public IReadOnlyCollection<string> Names => _handlers.Keys;

    public void Add(string name, Action<Call> handler) => _handlers.Add(name, handler);

    /// <summary>
    /// Adds a command that games save on disk until it is answered. After a restart the game sends it again under
    /// another number, so the server recognises it by its content.
    /// </summary>
    public void AddKept(string name, Action<Call> handler)
    {
        Add(name, handler);
        _keptByGames.Add(name);
    }

    public bool IsKept(string name) => _keptByGames.Contains(name);

    /// <summary>
    /// Runs the command's handler. A command without a handler is answered too, because the game sends no other command
    /// before it has an answer.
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
