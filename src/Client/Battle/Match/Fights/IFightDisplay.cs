using Kesh.Simulation;

namespace Kesh.Client.Battle.Match.Fights;

/// <summary>Shows a battle's fights. Where nobody watches, <see cref="HiddenFight"/> stands in.</summary>
public interface IFightDisplay : IFightEvents
{
    /// <summary>Once a displayed frame: brings everything to where it is now.</summary>
    /// <param name="share">How much of the way from the frame before the last one to the last one has passed.</param>
    void Place(float share);
}
