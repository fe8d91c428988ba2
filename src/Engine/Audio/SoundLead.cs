namespace Kesh.Engine.Audio;

/// <summary>
/// Decides how many blocks of sound are ready before a device needs them. Each one delays all sounds by 6 ms, but a
/// busy computer leaves gaps if there are too few.
/// </summary>
public sealed class SoundLead
{
    /// <summary>Blocks on a computer that is always fast enough. They last 29 ms.</summary>
    public const int Fewest = 5;

    /// <summary>Blocks at the start and after a gap, when the computer is probably busy. They last 81 ms.</summary>
    public const int Most = 14;

    /// <summary>
    /// Number of blocks that must be played before there is one less. They last a quarter of a second.
    /// </summary>
    private const int BlocksPerStep = 43;

    private int _fewest = Fewest;
    private int _played;

    public int Blocks { get; private set; } = Most;

    public void CountPlayed(int blocks)
    {
        _played += blocks;
        if (_played >= BlocksPerStep)
        {
            _played = 0;
            Blocks = Math.Max(Blocks - 1, _fewest);
        }
    }

    /// <summary>Call this after a gap. From now on, there is always at least one block more than before.</summary>
    public void CountGap()
    {
        _played = 0;
        _fewest = Math.Min(_fewest + 1, Most);
        Blocks = Most;
    }
}
