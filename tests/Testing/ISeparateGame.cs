namespace Kesh.Testing;

/// <summary>
/// A whole game beside others in one process. Each has the game's assemblies, and with them all static classes, to itself; this one
/// assembly they share.
/// </summary>
public interface ISeparateGame : IDisposable
{
    /// <summary>What has happened so far.</summary>
    IReadOnlyList<string> Told { get; }

    /// <summary>It stands at home, and nothing is under way.</summary>
    bool IsHome { get; }

    /// <summary>It leads the battle in its room.</summary>
    bool IsMaster { get; }

    /// <summary>It is in a room, together with others.</summary>
    bool IsAmongOthers { get; }

    /// <summary>One frame. Answers of the game server are waited for, and take no time.</summary>
    void Step(double seconds);

    /// <summary>The player looks for others, or does what stands there.</summary>
    void Do(string what);
}
