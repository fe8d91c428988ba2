namespace Kesh.Client.Battle.Match.Fights;

/// <summary>
/// Replaces the display of a fight that nobody watches. It only logs the fight's warnings and errors.
/// </summary>
public sealed class HiddenFight : IFightDisplay
{
    public bool IsUnseen
    {
        set { }
    }

    public void Place(float share)
    {
    }
}
