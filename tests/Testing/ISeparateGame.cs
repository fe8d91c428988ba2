namespace Kesh.Testing;

/// <summary>A whole game that runs beside others in one process.</summary>
/// <remarks>
/// Each game has its own copies of the game's assemblies, and so its own static classes. All games share this assembly,
/// .NET and the packages.
/// </remarks>
public interface ISeparateGame : IDisposable
{
    /// <summary>What the game has reported so far, one line for each event.</summary>
    IReadOnlyList<string> Told { get; }

    /// <summary>Whether the game is at the home screen and isn't waiting for a server or the disk.</summary>
    bool IsHome { get; }

    /// <summary>Whether the game is the master of its room. Always false in offline battles.</summary>
    bool IsMaster { get; }

    /// <summary>Whether the game is in a room together with other games.</summary>
    bool IsAmongOthers { get; }

    /// <summary>
    /// Moves the game's time on by one frame of the given length. If an answer is due, waits for it first.
    /// </summary>
    void Step(double seconds);

    /// <summary>
    /// Starts an activity, such as <c>duel</c> to look for an opponent or <c>leave</c> to return home.
    /// </summary>
    void Do(string what);
}
