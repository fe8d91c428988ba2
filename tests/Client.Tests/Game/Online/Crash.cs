namespace Kesh.Client.Tests.Game.Online;

/// <summary>Moment at which a player's process ends by itself, as if its machine had lost power, or hangs.</summary>
public enum Crash
{
    None,

    /// <summary>When the intro starts, if the game is the master.</summary>
    AtIntro,

    /// <summary>When the game has saved the result of a battle but hasn't sent it yet.</summary>
    WithResult,

    /// <summary>
    /// When a fight starts, the game loop of the master hangs, as if the player held the window by its title for too
    /// long. Its connection stays alive.
    /// </summary>
    Stuck,
}
