/*
 * Runs particle effects on a stage with fixed time steps and checks how many particles live, where
 * they are drawn and when an effect ends. Show parses a recipe and adds the effect to a node at
 * (500, 500), which emits its burst at once, and Steps moves the time on. The recipes have round
 * numbers, so the expected counts can be worked out by hand.
 */
using System.Numerics;
using Kesh.Engine.Particles;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Engine.Tests.Particles;

public sealed class ParticleSystemTests : IDisposable
{
    private readonly FrameLoop _loop = new();
    private readonly Stage _stage;

    public ParticleSystemTests() => _stage = new Stage(_loop, 1000, 1000);

    public void Dispose()
    {
        _stage.Dispose();
        _loop.Dispose();
    }

    [Fact]
    public void A_burst_and_a_steady_stream_of_particles_end_after_their_time()
    {
        var particles = Show("""{ "length": 1, "burst": 5, "rate": 10, "life": 0.5 }""");
        Assert.Equal(5, particles.Count);
        Steps(0.1, 4);
        // The burst of 5 is still alive, and 0.4 seconds at a rate of 10 have added 4.
        Assert.Equal(9, particles.Count);
        Steps(0.1, 2);
        // After 0.6 seconds the burst is gone, and so is the first of the 6 particles of the
        // stream, which leaves 5.
        Assert.Equal(5, particles.Count);
        Steps(0.1, 4);
        // Emission ends after 1 second, but its last particles live for another 0.5, and the
        // effect is alive as long as they are.
        Assert.True(particles.IsAlive);
        Steps(0.1, 6);
        Assert.False(particles.IsAlive);

        particles.Play();
        Assert.Equal(5, particles.Count);
        particles.Clear();
        Assert.Equal(0, particles.Count);
    }

    [Fact]
    public void A_looping_effect_continues_until_emission_is_switched_off()
    {
        var particles = Show("""{ "length": 0.5, "loop": true, "burst": 3, "life": 0.45 }""");
        Steps(0.1, 51);
        // After 5.1 seconds only the burst of second 5 is there: the one before it began at 4.5
        // and ended at 4.95.
        Assert.Equal(3, particles.Count);
        particles.IsEmitting = false;
        Steps(0.1, 10);
        // A looping effect remains alive without particles, since emission can be switched on
        // again.
        Assert.Equal((0, true), (particles.Count, particles.IsAlive));
    }

    [Theory]
    [InlineData("false", 500 + 100)]
    [InlineData("true", 700 + 100)]
    public void Particles_stay_in_the_world_or_follow_their_node(string follow, float expected)
    {
        var particles = Show($$"""
            { "burst": 1, "life": 9, "angle": 0, "speed": 100, "size": 20, "follow": {{follow}} }
            """);
        // The particle already exists when its node moves, so only one that follows moves by these
        // 200 as well.
        particles.Node.LocalPosition += new Vector2(200, 0);
        Steps(0.25, 4);

        var corner = _stage.DrawList.Vertices[0].Position;
        // In one second the particle flies 100 to the right. Its corner is half of its size of 20
        // away from its centre.
        Assert.Equal(expected - 10, corner.X, 2);
        Assert.Equal(500 - 10, corner.Y, 2);
    }

    [Fact]
    public void Steady_frames_allocate_nothing()
    {
        Show("""{ "loop": true, "rate": 300, "burst": 20, "life": [0.2, 1], "speed": [1, 50], "alpha": "0:1 1:0" }""");
        // 3.2 seconds are more than three of the longest lives, so the number of particles has
        // settled and the buffers have grown before the measuring begins.
        Steps(0.016, 200);
        Assert.Equal(0, Allocations.OfSteady(() => Steps(0.016, 100)));
    }

    [Fact]
    public void A_mistake_in_a_particle_recipe_is_reported()
    {
        var error = Assert.Throws<FormatException>(() => ParticleRecipe.Parse("""{ "lifes": 3 }"""));
        Assert.StartsWith("\"lifes\" means nothing here", error.Message);
        Assert.Throws<FormatException>(() => ParticleRecipe.Parse("""{ "area": [3] }"""));
        Assert.Throws<FormatException>(() => ParticleRecipe.Parse("""{ "burst": 1, "burst": 2 }"""));
    }

    private ParticleSystem Show(string recipe)
    {
        var node = new Node("fx", _stage.Root) { LocalPosition = new Vector2(500, 500) };
        // With a unit size of 1 a speed of 100 means 100 units of the tree per second. The fixed
        // seed gives the same random values in each run.
        return node.Add(new ParticleSystem(ParticleRecipe.Parse(recipe)) { UnitSize = 1f, Random = new Random(1) });
    }

    private void Steps(double seconds, int count)
    {
        for (var i = 0; i < count; i++)
        {
            _loop.Step(seconds);
        }
    }
}
