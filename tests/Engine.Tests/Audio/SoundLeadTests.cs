using Kesh.Engine.Audio;

namespace Kesh.Engine.Tests.Audio;

public sealed class SoundLeadTests
{
    /// <summary>Length of a block, in milliseconds.</summary>
    private const double BlockTime = 1000.0 * BackgroundOutput.BlockFrames / DefaultOutput.Rate;

    /// <summary>
    /// Simulates ten minutes. The device takes 10 ms of sound at a time. The thread that fills it is late every
    /// fiftieth time.
    /// </summary>
    [Theory]
    [InlineData("fast", 2, 2, 0, SoundLead.Fewest)]
    [InlineData("busy in the first second", 60, 2, 0, SoundLead.Fewest)]
    [InlineData("standing still in the first second", 200, 2, 3, SoundLead.Fewest + 3)]
    [InlineData("always busy", 40, 40, 6, SoundLead.Fewest + 6)]
    public void Sounds_are_soon_heard_early_on_a_fast_computer_and_have_few_gaps_on_a_busy_one(
        string computer, int lateAtStart, int late, int maxGaps, int maxBlocks)
    {
        var lead = new SoundLead();
        var (ready, nextLook, looks, gaps, isPlaying) = (0.0, 0, 0, 0, false);
        for (var time = 0; time < 600_000; time++)
        {
            if (time == nextLook)
            {
                (ready, isPlaying) = (Math.Max(ready, lead.Blocks * BlockTime), true);
                nextLook += BackgroundOutput.Pause + (++looks % 50 != 0 ? 0 : time < 1000 ? lateAtStart : late);
            }

            if (time % 10 == 0 && isPlaying)
            {
                ready -= 10;
                lead.CountPlayed((int)((time + 10) / BlockTime) - (int)(time / BlockTime));
                if (ready < 0)
                {
                    // The device stops until it gets more.
                    (ready, isPlaying) = (0, false);
                    gaps++;
                    lead.CountGap();
                }
            }
        }

        Assert.True(gaps <= maxGaps && lead.Blocks <= maxBlocks, $"{computer}: {gaps} gaps, {lead.Blocks} blocks");
    }
}
