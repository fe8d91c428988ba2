/*
 * Checks the tools that measure the running game: frame rates, loading times, button places, the
 * touch marker and the safe area label. The first test feeds FpsPhaseInfo by hand. The others
 * start the game at its home window, trigger the tools with console commands, stage input or a
 * changed inset, and read the result from Log or from the node tree.
 */
using System.Numerics;
using Kesh.Client.DevTools;
using Kesh.Client.DevTools.Measuring;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Tests.Game;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Engine.Input;
using Kesh.Engine.Ui;
using Kesh.Server;

namespace Kesh.Client.Tests.DevTools;

public sealed class MeasuringTests : GameFixture
{
    [Fact]
    public void Frame_rates_are_measured_for_each_phase_and_each_window()
    {
        var phase = new FpsPhaseInfo(AppPhase.Battle) { Tag = "Coop" };
        phase.ApplyFps(30f, 1);
        // A window collects only the samples that arrive while it is open. HudNew therefore gets
        // just the 60, while the phase gets all three, and the window stays in the report after it
        // has closed.
        phase.OpenScreen(ScreenType.HudNew);
        phase.ApplyFps(60f, 2);
        phase.CloseScreen(ScreenType.HudNew);
        phase.ApplyFps(10f, 3);
        // The average of 35.0 is neither the plain mean of 30, 60 and 10, which is 33.3, nor their
        // mean weighted by the second arguments, which is 30.
        Assert.Equal("Battle (Coop), min: 10.0, max: 60.0, avg: 35.0\n\tHudNew, min: 60.0, max: 60.0, avg: 60.0\n", $"{phase}");
        // After this sample the average equals the sample itself, and the earlier ones have no
        // visible weight left.
        phase.ApplyFps(20f, 120);
        Assert.Equal(20f, phase.AverageValue);
    }

    [Fact]
    public void Loading_times_are_measured_unless_the_window_loses_the_focus()
    {
        StartAtHome();
        Assert.Contains(Log, static line => line.StartsWith("#profiler# Process finished Launching: realtimeDuration ", StringComparison.Ordinal));
        Assert.Contains(Log, static line => line.StartsWith("#profiler# Screen opened: Home, duration: ", StringComparison.Ordinal));
        Streams.Raise(ProfilerEvent.ProcessStarted, Process.Battle);
        // Losing the focus between start and finish makes the duration meaningless, so no line may
        // be logged for this process.
        Streams.Raise(UiEvent.AppFocusChanged, false);
        Streams.Raise(ProfilerEvent.ProcessFinished, Process.Battle);
        Assert.DoesNotContain(Log, static line => line.Contains("Process finished Battle", StringComparison.Ordinal));

        Run("show_fps");
        Run("tell_buttons");
        StepSeconds(1f);
        // Places are reported as fractions of the stage size with three decimals, independent of
        // the culture, so the expected text is built in the same way.
        var place = Window.GetWindow(ScreenType.Home)!.GetButton(ButtonRole.Fight)!.Button.Node.Rect!.WorldBox.Center / Stage.Size;
        var told = Log.Single(static line => line.StartsWith("#buttons#", StringComparison.Ordinal));
        Assert.StartsWith("#buttons# Home: ", told, StringComparison.Ordinal);
        Assert.Contains(FormattableString.Invariant($" Fight {place.X:F3} {place.Y:F3}"), told, StringComparison.Ordinal);
        Run("show_touches");
        Run("upload_fps_data");
        var report = Array.FindLast(Log, static line => line.StartsWith("FPS Report\n", StringComparison.Ordinal))!;
        Assert.Contains("Loading (), min: ", report, StringComparison.Ordinal);
        Assert.Contains("Base (), min: ", report, StringComparison.Ordinal);
        Assert.Contains("\tHome, min: ", report, StringComparison.Ordinal);
        Run("show_fps");
    }

    [Fact]
    public void Videos_of_the_game_show_the_first_finger_even_if_another_one_moves()
    {
        StartAtHome();
        Run("show_touches");
        Touch(InputKind.PointerDown, 0, new Vector2(100f, 200f));
        var pictures = new List<Image>();
        Stage.Root.GetAllInChildren(pictures);
        var marker = pictures.Single(static picture => picture.Node.Name == "Touch").Node;
        var place = marker.WorldPosition;
        Touch(InputKind.PointerDown, 1, new Vector2(300f, 500f));
        Touch(InputKind.PointerMove, 1, new Vector2(400f, 600f));
        Assert.True(marker.IsActive);
        Assert.Equal(place, marker.WorldPosition);
        // The marker belongs to finger 0 and disappears with it, although finger 1 is still down.
        Touch(InputKind.PointerCancel, 0, new Vector2(100f, 200f));
        Assert.False(marker.IsActive);
        Touch(InputKind.PointerCancel, 1, new Vector2(400f, 600f));
        Run("show_touches");

        void Touch(InputKind kind, int finger, Vector2 at)
        {
            Stage.Send(new InputEvent(kind, finger, at));
            Step(2);
        }
    }

    [Fact]
    public void Developers_see_for_a_moment_which_part_of_the_screen_is_free()
    {
        StartAtHome();
        Tweaks.Instance.DisableDebugInfo = false;
        // Lets any label from the start run out, so that the next one can only come from the
        // changed insets.
        StepSeconds(4f);
        Assert.Null(Find());
        // The last component is taken off the height, while the origin stays at 0, 0: a stage 1334
        // high would show 1300.
        Stage.SafeInsets = new Vector4(0f, 0f, 0f, 34f);
        Step(2);
        Assert.Equal($"Model: Unknown\nSafe area: 0, 0, {Stage.Size.X}x{Stage.Size.Y - 34f}", Find()?.Text);
        StepSeconds(4f);
        Assert.Null(Find());

        Label? Find()
        {
            // A label that exists but is inactive counts as absent.
            return FindLabels(Stage.Root).Find(static label => label.Node.IsActive && label.Text.StartsWith("Model: ", StringComparison.Ordinal));
        }
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    /// <summary>
    /// The command may need several frames, so the task is polled with Until instead of being
    /// awaited. Result is read only after completion and can't block.
    /// </summary>
    private void Run(string command)
    {
        var running = DebugLogConsole.ExecuteCommand(command);
        Until(() => running.IsCompleted, command);
        Assert.True(running.Result, command);
    }
}
