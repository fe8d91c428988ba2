namespace Kesh.Client.Battle.Match.Fights;

/// <summary>Only writes down what a fight has to say.</summary>
public sealed class HiddenFight : IFightDisplay
{
    public void Place(float share)
    {
    }
}
