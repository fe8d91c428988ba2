namespace Kesh.Client.DevTools;

/// <summary>A tab of the in-game console.</summary>
public enum ConsoleCategory { Common = 0, Fight = 1, Screens = 2, Values = 3, Dev = 4 }

/// <summary>A group of commands within a tab.</summary>
public enum ConsoleSection
{
    None = 0, Profile = 1, Tools = 2, Playtest = 3, Battle = 4, FightStart = 5, FightResult = 6, Screen = 7, Reward = 8,
}

/// <summary>The tab and section in which the in-game console shows a command.</summary>
public sealed record ConsoleBlock(ConsoleCategory Category, ConsoleSection Section)
{
    public override string ToString() => $"{Category}-{Section}";
}
