using System.Numerics;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Demos;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Plays random series of quick actions. After each series, the player pauses, and then everything must be as a calm
/// player expects it.
/// </summary>
/// <remarks>
/// A series consists of what the player does at the places that they see at that moment. A failed test lists the
/// shortest series that still fails, which can be repeated from the same beginning.
/// </remarks>
public abstract class HastyFixture : GameFixture
{
    /// <summary>
    /// Number of series that are shortened for the same fault. The others are listed with their seeds only.
    /// </summary>
    private const int MaxShortened = 2;

    /// <summary>Minimum pause in which a player notices that something is wrong, in frames.</summary>
    private const int NoticedPause = 10;

    /// <summary>Buttons that the player has seen, by name, with the place where each of them was last.</summary>
    protected SortedDictionary<string, Vector2> Seen { get; } = new(StringComparer.Ordinal);

    /// <summary>Number of actions in a series.</summary>
    protected abstract int Length { get; }

    /// <summary>
    /// Brings the game to the beginning of a series, which depends only on the seed. The game may be in any state, or
    /// not even running.
    /// </summary>
    protected abstract void Begin(int seed);

    /// <summary>Chooses something that a hasty player could do now.</summary>
    private protected abstract QuickAction Choose(Random chance);

    /// <summary>
    /// Returns what is wrong after a pause between two actions that is long enough to notice it, or null.
    /// </summary>
    protected virtual string? FindFaultMeanwhile() => null;

    /// <summary>Continues as a calm player. Returns what is wrong, or null.</summary>
    protected abstract string? FindFault();

    /// <summary>Fails if any of the series ends in a fault.</summary>
    protected void PlayAll(IEnumerable<int> seeds)
    {
        var (played, found, texts) = (0, new List<string>(), new List<string>());
        foreach (var seed in seeds)
        {
            played++;
            var (chance, actions) = (new Random(seed), new List<QuickAction>());
            if (Play(seed, () => Improvise(chance, actions)) is { } fault)
            {
                found.Add(fault);
                texts.Add($"Seed {seed}: {fault}{(found.Count(other => other == fault) <= MaxShortened ? Shorten(seed, actions) : "")}");
            }
        }

        var summary = $"{found.Count} of {played} series ended in a fault";
        Console.Error.WriteLine($"{GetType().Name}: {summary}");
        Assert.True(played > 0 && found.Count == 0, $"{summary}:\n{string.Join("\n\n", texts)}");
    }

    /// <summary>Notes all buttons that are visible now, even if they are covered or can't be used.</summary>
    protected void LookAround()
    {
        var buttons = new List<Button>();
        Stage.Root.GetAllInChildren(buttons);
        foreach (var button in buttons)
        {
            var place = ScriptedHand.PlaceOf(button.Node);
            if (place is { X: > 0f, Y: > 0f } && place.X < Stage.Size.X && place.Y < Stage.Size.Y)
            {
                Seen[$"{button.Node.GetInParents<Window>()?.ScreenType} {button.Node.Parent?.Name}/{button.Node.Name}"] = place;
            }
        }
    }

    protected void Click(Vector2 place)
    {
        var click = new ScriptedHand(Stage).Click(place);
        Until(() => click.IsCompleted, "a click");
        StepSeconds(0.5f);
    }

    private string Shorten(int seed, List<QuickAction> actions)
    {
        var again = QuickSeries.Shorten(actions, series => Play(seed, () => series.ForEach(Do)));
        return $"\n{(again == null ? "It didn't happen again after the same actions" : $"The shortest series, after which {again}")}:"
            + string.Concat(actions.Select(static action => $"\n   {action}"));
    }

    private void Improvise(Random chance, List<QuickAction> actions)
    {
        while (actions.Count < Length)
        {
            actions.Add(Choose(chance));
            Do(actions[^1]);
        }
    }

    private string? Play(int seed, Action actions)
    {
        string? fault;
        try
        {
            Errors.Clear();
            Begin(seed);
            actions();
            fault = FindFault() ?? Errors.FirstOrDefault();
        }
        catch (Exception error)
        {
            fault = error.Message.Split('\n')[0];
        }

        if (fault != null)
        {
            // The next series must not begin with what is left of this one.
            EndGame();
        }

        return fault;
    }

    private void Do(QuickAction action)
    {
        new ScriptedHand(Stage).Perform(action, StepTimed);
        if (action.Pause >= NoticedPause && FindFaultMeanwhile() is { } fault)
        {
            Assert.Fail(fault);
        }
    }
}
