namespace Kesh.Simulation.Units;

public enum Team
{
    Blue,
    Red,
    Mob,
}

/// <summary>Where a unit comes from.</summary>
public enum UnitSource
{
    Unknown,
    Squad,
    Spawn,
    Mob,
}
