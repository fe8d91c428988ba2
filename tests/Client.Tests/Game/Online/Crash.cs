namespace Kesh.Client.Tests.Game.Online;

/// <summary>
/// Moment at which a player's game fails on purpose. Its process hangs, or ends as if the machine had lost power.
/// </summary>
public enum Crash
{
    None,

    /// <summary>The process ends when the battle's intro starts, if this game is the master.</summary>
    AtIntro,

    /// <summary>The process ends when it has saved the result of a battle but hasn't sent it yet.</summary>
    WithResult,

    /// <summary>
    /// The master's game hangs when a fight starts, as if the player held the window by its title for too long. Its
    /// connection stays alive.
    /// </summary>
    Stuck,
}
