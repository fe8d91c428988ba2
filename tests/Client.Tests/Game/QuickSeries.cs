using System.Numerics;
using Kesh.Engine.Demos;

namespace Kesh.Client.Tests.Game;

/// <summary>Performs series of quick actions, and shortens those that have found a fault.</summary>
internal static class QuickSeries
{
    /// <summary>Maximum number of attempts to shorten a series.</summary>
    private const int MaxAttempts = 60;

    /// <summary>
    /// Returns the seeds in the environment variable KESH_SEEDS, for example 100-120 or 7. Without the variable,
    /// returns the usual ones.
    /// </summary>
    public static IEnumerable<int> ReadSeeds(string usual)
    {
        var range = (Environment.GetEnvironmentVariable("KESH_SEEDS") ?? usual).Split('-');
        var first = int.Parse(range[0]);
        return Enumerable.Range(first, int.Parse(range[^1]) - first + 1);
    }

    /// <param name="hand">Acts on the stage.</param>
    /// <param name="action">What to do.</param>
    /// <param name="run">Runs a number of frames in which time passes.</param>
    public static void Perform(this ScriptedHand hand, QuickAction action, Action<int> run)
    {
        foreach (var frames in hand.Act(action))
        {
            run(frames);
        }
    }

    /// <summary>
    /// Performs an action step by step. Returns the number of frames to run after each step.
    /// </summary>
    public static IEnumerable<int> Act(this ScriptedHand hand, QuickAction action)
    {
        if (action.Key is { } key)
        {
            _ = hand.Strike(key);
        }
        else
        {
            var (first, second) = (hand.Touch(action, 0).GetEnumerator(), hand.Touch(action.Other, 1).GetEnumerator());
            while (first.MoveNext() | second.MoveNext())
            {
                yield return 1;
            }
        }

        yield return action.Pause;
    }

    /// <summary>Presses, moves and releases one finger. Returns a value for each frame until the release.</summary>
    private static IEnumerable<int> Touch(this ScriptedHand hand, QuickAction? action, int finger)
    {
        if (action is not { Key: null })
        {
            yield break;
        }

        for (var frame = finger == 0 ? 0 : action.Pause; frame > 0; frame--)
        {
            yield return frame;
        }

        var (from, to) = (action.From(), action.To());
        _ = hand.Press(from, finger);
        for (var frame = 1; frame <= action.Held; frame++)
        {
            yield return frame;
            if (from != to)
            {
                _ = hand.MoveTo(Vector2.Lerp(from, to, frame / (float)action.Held), finger);
            }
        }

        _ = hand.Release(to, finger);
    }

    /// <summary>
    /// Leaves out actions as long as the series still finds a fault, so that a developer sees which of them matter.
    /// </summary>
    /// <param name="actions">The series. Receives the shorter one.</param>
    /// <param name="play">Plays a series from the same beginning. Returns the fault that it finds, or null.</param>
    /// <returns>The fault that the shorter series finds; null if not even the whole series finds it again.</returns>
    public static string? Shorten(List<QuickAction> actions, Func<List<QuickAction>, string?> play)
    {
        var (found, attempts) = (play(actions), 0);
        for (var size = actions.Count / 2; found != null && size > 0; size /= 2)
        {
            for (var start = 0; start + size <= actions.Count && attempts < MaxAttempts; attempts++)
            {
                List<QuickAction> shorter = [.. actions[..start], .. actions[(start + size)..]];
                if (play(shorter) is { } fault)
                {
                    found = fault;
                    actions.RemoveRange(start, size);
                }
                else
                {
                    start += size;
                }
            }
        }

        return found;
    }
}
