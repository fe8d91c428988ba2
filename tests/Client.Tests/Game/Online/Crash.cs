namespace Kesh.Client.Tests.Game.Online;

/// <summary>Where a player's process ends by itself, as if its machine had lost its power, or stands still.</summary>
public enum Crash
{
    None,

    /// <summary>Only if he is the master.</summary>
    AtIntro,

    /// <summary>The game has written down a fight's result, and hasn't sent it.</summary>
    WithResult,

    /// <summary>A master's game loop stands still in a fight, as while he holds his window by its title for too long; his line doesn't.</summary>
    Stuck,
}
