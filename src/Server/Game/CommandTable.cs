namespace Kesh.Server.Game;

/// <summary>What to do for each command, by its name on the wire.</summary>
public sealed class CommandTable
{
    private readonly Dictionary<string, Action<Call>> _handlers = [];

    public void Add(string name, Action<Call> handler) => _handlers.Add(name, handler);

    /// <summary>
    /// A command without a handler is answered all the same: the game sends nothing more until it is.
    /// </summary>
    public void Run(string name, Call call)
    {
        if (_handlers.TryGetValue(name, out var handler))
        {
            handler(call);
        }
    }
}
