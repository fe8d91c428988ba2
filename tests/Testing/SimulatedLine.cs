namespace Kesh.Testing;

/// <summary>A line between one game and a <see cref="SimulatedNetwork"/>. It can be slow, lossy or cut.</summary>
public sealed class SimulatedLine(SimulatedNetwork network, Random random)
{
    public SimulatedNetwork Network => network;

    /// <summary>Time that a packet needs in one direction, in milliseconds.</summary>
    public int Delay { get; set; }

    /// <summary>Percentage of packets that get lost.</summary>
    public int Loss { get; set; }

    /// <summary>Whether all packets get lost.</summary>
    public bool IsCut { get; set; }

    public bool GetsThrough() => !IsCut && random.Next(100) >= Loss;
}
