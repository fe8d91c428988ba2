using Kesh.Client.Ui.Screens;
using Kesh.Testing;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Open windows that aren't touched must not allocate memory, not even for countdowns and rewards that attract
/// attention.
/// </summary>
public sealed class RestTests : GameFixture
{
    /// <summary>More than a second, so that countdowns change.</summary>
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

    /// <summary>Runs only the game, without what the fixture does in each frame.</summary>
    private void StepAlone()
    {
        for (var i = 0; i < Frames; i++)
        {
            Clock.Advance(1.0 / 60.0);
            Loop.Step(1.0 / 60.0);
        }
    }
}
