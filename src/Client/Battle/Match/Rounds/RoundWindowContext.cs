namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>Content of the banner that announces a round or shows its result.</summary>
public sealed record RoundWindowContext(RoundWindowContext.ModeE Mode, int RoundNum)
{
    public enum ModeE { NewRound = 0, Victory = 1, Defeat = 2, Nobody = 3, Prepare = 4 }

    /// <summary>Number of lives that the player has left. Only set for a defeat or a draw.</summary>
    public int Hearts { get; init; }

    /// <summary>Whether the fight ended because its time was up.</summary>
    public bool IsTimeUp { get; init; }

    /// <summary>Time for which the number of a new round is shown, in seconds.</summary>
    public float Lifetime { get; init; }

    public string PlayerNick { get; init; } = "";

    public string OpponentNick { get; init; } = "";

    /// <summary>Task that ends when the banner with a result may close; null for a new round.</summary>
    public Task? ReadyToClosing { get; init; }

    /// <param name="roundNumber">Starts at 1.</param>
    /// <param name="lifetime">Time for which the banner is shown, in seconds.</param>
    public static RoundWindowContext NewRound(int roundNumber, float lifetime) =>
        new(ModeE.NewRound, roundNumber) { Lifetime = lifetime };

    public static RoundWindowContext Victory(int roundNumber, Task readyToClosing) =>
        new(ModeE.Victory, roundNumber) { ReadyToClosing = readyToClosing };

    public static RoundWindowContext Defeat(int roundNumber, int hearts, Task readyToClosing) =>
        new(ModeE.Defeat, roundNumber) { Hearts = hearts, ReadyToClosing = readyToClosing };

    public static RoundWindowContext Nobody(int roundNumber, int hearts, Task readyToClosing) =>
        new(ModeE.Nobody, roundNumber) { Hearts = hearts, ReadyToClosing = readyToClosing };
}
