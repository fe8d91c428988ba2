using Kesh.Client.Ui.Screens;
using Kesh.Testing;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Tests windows that are open but not touched. They must not allocate memory, although countdowns run and rewards move
/// to attract attention.
/// </summary>
public sealed class RestTests : GameFixture
{
    /// <summary>Number of frames to measure. They last more than a second, so that countdowns change.</summary>
    private const int Frames = 70;

    [Fact]
    public void Open_windows_allocate_no_memory_at_rest()
    {
        StartAtHome();
        User.RatingMax.Value = 130;
        var taken = new Dictionary<ScreenType, long>();
        foreach (var screen in (ReadOnlySpan<ScreenType>)[ScreenType.Leagues, ScreenType.BattlePass, ScreenType.Quests, ScreenType.MailList])
        {
            screen.Open();
            StepSeconds(6f);
            taken[screen] = Allocations.OfSteady(StepAlone);
            screen.Close();
            StepSeconds(1f);
        }

        Assert.All(taken, static screen => Assert.Equal(0, screen.Value));
    }

    /// <summary>Runs frames of the game without the fixture's own steps, which may allocate memory.</summary>
    private void StepAlone()
    {
        for (var i = 0; i < Frames; i++)
        {
            Clock.Advance(1.0 / 60.0);
            Loop.Step(1.0 / 60.0);
        }
    }
}
