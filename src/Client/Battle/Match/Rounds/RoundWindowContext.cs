namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>What the banner between the parts of a round says.</summary>
public sealed record RoundWindowContext(RoundWindowContext.ModeE Mode, int RoundNum)
{
    public enum ModeE { NewRound = 0, Victory = 1, Defeat = 2, Nobody = 3, Prepare = 4 }

    /// <summary>Lives that are left.</summary>
    public int Hearts { get; init; }

    /// <summary>No castle fell: the one in better shape has won, if there was one.</summary>
    public bool IsTimeUp { get; init; }

    /// <summary>Seconds that the number of a new round stays.</summary>
    public float Lifetime { get; init; }

    public string PlayerNick { get; init; } = "";

    public string OpponentNick { get; init; } = "";

    /// <summary>A result stays until this is over.</summary>
    public Task? ReadyToClosing { get; init; }

    /// <param name="roundNumber">From 1.</param>
    /// <param name="lifetime">Seconds.</param>
    public static RoundWindowContext NewRound(int roundNumber, float lifetime) =>
        new(ModeE.NewRound, roundNumber) { Lifetime = lifetime };

    public static RoundWindowContext Victory(int roundNumber, Task readyToClosing) =>
        new(ModeE.Victory, roundNumber) { ReadyToClosing = readyToClosing };

    public static RoundWindowContext Defeat(int roundNumber, int hearts, Task readyToClosing) =>
        new(ModeE.Defeat, roundNumber) { Hearts = hearts, ReadyToClosing = readyToClosing };

    public static RoundWindowContext Nobody(int roundNumber, int hearts, Task readyToClosing) =>
        new(ModeE.Nobody, roundNumber) { Hearts = hearts, ReadyToClosing = readyToClosing };
}
