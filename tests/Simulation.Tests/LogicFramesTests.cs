/*
 * Checks that LogicFrames.FromSeconds yields whole frames: exactly one second gives 59, and 1.01
 * seconds give 60.
 */
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Tests;

public class LogicFramesTests
{
    [Theory]
    [InlineData(0f, 0)]
    [InlineData(0.99f, 59)]
    [InlineData(1f, 59)]
    [InlineData(1.01f, 60)]
    public void SecondsBecomeWholeFrames(float seconds, int frames) =>
        Assert.Equal(frames, LogicFrames.FromSeconds(seconds));
}
