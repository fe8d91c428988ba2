/*
 * Checks how the opacity of the previous frame falls after Begin. Advance moves the time on in
 * frames of a sixtieth of a second, and IsLoading holds the fading back for a limited time. Each
 * test starts with a fresh Dissolve, since xUnit creates the class anew for it.
 */
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Tests.Drawing;

public class DissolveTests
{
    private const float Frame = 1f / 60f;

    private readonly Dissolve _dissolve = new();

    [Fact]
    public void The_previous_frame_fades_out_quickly_at_first()
    {
        Assert.Equal(0f, _dissolve.Opacity);
        _dissolve.Begin();
        Assert.Equal((1, 1f), (_dissolve.Count, _dissolve.Opacity));
        Advance(5);
        // Half of the ten frames have passed, so a linear fade would still be at 0.5.
        Assert.InRange(_dissolve.Opacity, 0.1f, 0.15f);
        Advance(5);
        Assert.Equal(0f, _dissolve.Opacity);
    }

    [Fact]
    public void A_long_frame_does_not_end_the_fading()
    {
        _dissolve.Begin();
        _dissolve.Advance(2f);
        // Two seconds are far longer than the whole fade, so one call may count only for a small
        // part of them.
        Assert.InRange(_dissolve.Opacity, 0.45f, 0.55f);
    }

    [Fact]
    public void While_the_game_loads_the_previous_frame_stays_for_a_moment()
    {
        _dissolve.Begin();
        _dissolve.IsLoading = true;
        Advance(9);

        // The old scene ends and the new one begins, with a loading picture of its own.
        _dissolve.IsLoading = false;
        // The second Begin must start the waiting anew; otherwise the 9 frames before it would
        // count, and the picture would be fading 8 frames later.
        _dissolve.Begin();
        _dissolve.IsLoading = true;
        Advance(8);
        Assert.Equal(1f, _dissolve.Opacity);
        // IsLoading is still true, so this also shows that the waiting ends by itself when loading
        // takes long.
        Advance(12);
        Assert.Equal(0f, _dissolve.Opacity);
    }

    [Fact]
    public void When_the_game_has_loaded_the_previous_frame_fades_at_once()
    {
        _dissolve.Begin();
        _dissolve.IsLoading = true;
        Advance(3);
        _dissolve.IsLoading = false;
        Advance(1);
        Assert.InRange(_dissolve.Opacity, 0.7f, 0.8f);
    }

    private void Advance(int frames)
    {
        for (var i = 0; i < frames; i++)
        {
            _dissolve.Advance(Frame);
        }
    }
}
