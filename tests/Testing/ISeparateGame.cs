namespace Kesh.Testing;

/// <summary>
/// A complete game that runs beside others in one process. Each game has its own copies of the game's assemblies and so
/// of all static classes; they share only this assembly.
/// </summary>
public interface ISeparateGame : IDisposable
{
    /// <summary>Everything that has happened in the game so far, one line for each event.</summary>
    IReadOnlyList<string> Told { get; }

    /// <summary>Whether the game is at the home screen and expects no answer from the game server.</summary>
    bool IsHome { get; }

    /// <summary>Whether the game is the master of its room.</summary>
    bool IsMaster { get; }

    /// <summary>Whether the game is in a room together with other games.</summary>
    bool IsAmongOthers { get; }

    /// <summary>Runs one frame. Waiting for the game server's answers takes none of the game's time.</summary>
    void Step(double seconds);

    /// <summary>
    /// Starts an activity, such as <c>duel</c> to look for an opponent or <c>leave</c> to return home.
    /// </summary>
    void Do(string what);
}
