using System.Numerics;
using Kesh.Client.Foundation;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Demos;
using Kesh.Engine.Tree;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Players click twice in the windows that belong to home, at the same place or at two. Whatever the pause between both
/// clicks, the game must then look as after the first click alone, or as after two calm ones.
/// </summary>
public sealed class HastyVisitorTests : HomeWalk
{
    /// <summary>Time after which everything must have come to rest, in seconds.</summary>
    private const float Calm = 1.5f;

    /// <summary>Maximum number of frames between the two clicks.</summary>
    private const int LongestPause = 60;

    /// <summary>
    /// Number of places to begin that are tabs of home. They come first. In half of the series, the player leaves one.
    /// </summary>
    private const int Tabs = 3;

    /// <summary>Maximum number of calm clicks before the two quick ones.</summary>
    private const int MaxCalmClicks = 1;

    private readonly List<QuickAction> _calm = [];
    private Action _open = static () => { };
    private (int Gems, int Gold, int Levels) _owned;

    protected override int FramesPerSecond => 60;

    [Fact]
    public void Two_quick_clicks_do_the_same_as_one_or_as_two_calm_ones() => PlayAll(Enumerable.Range(1, 20));

    /// <summary>KESH_SEEDS sets the seeds, for example KESH_SEEDS=1000-2000.</summary>
    [Theory(Explicit = true)]
    [InlineData(false)]
    [InlineData(true)]
    public void Many_pairs_of_quick_clicks_do_the_same_as_one_or_as_two_calm_ones(bool isWide)
    {
        IsWide = isWide;
        PlayAll(QuickSeries.ReadSeeds("1-1000"));
    }

    private void PlayAll(IEnumerable<int> seeds)
    {
        StartRich();
        var (places, played, faults) = (FindPlaces().ToList(), 0, new List<string>());
        foreach (var seed in seeds)
        {
            var chance = new Random(seed);
            var isLeavingTab = chance.Next(2) == 0;
            var (name, open) = places[chance.Next(isLeavingTab ? Tabs : places.Count)];
            _open = open;
            played++;
            if (Play(chance, isLeavingTab) is { } fault)
            {
                faults.Add($"Seed {seed}, {name}: {fault}");
            }
        }

        var found = $"{faults.Count} of {played} pairs of clicks did something else";
        Console.Error.WriteLine(found);
        Assert.True(played > 0 && faults.Count == 0, $"{found}:\n{string.Join("\n\n", faults)}");
    }

    /// <param name="isLeavingTab">
    /// Whether the player first clicks on another tab, and then where something was on the tab that slides out.
    /// </param>
    private string? Play(Random chance, bool isLeavingTab)
    {
        _calm.Clear();
        Begin();
        for (var clicks = isLeavingTab ? 0 : chance.Next(MaxCalmClicks + 1); clicks > 0; clicks--)
        {
            _calm.Add(Choose(chance, LookAround()));
            Do(_calm[^1] with { Pause = Frames(Calm) });
        }

        // Find out what calm clicks do.
        var before = LookAround();
        var tabs = before.FindAll(static button => button.IsTab);
        if ((isLeavingTab ? tabs : before).Count == 0)
        {
            return null;
        }

        var first = Choose(chance, isLeavingTab ? tabs : before);
        Note();
        Do(first with { Pause = Frames(Calm) });
        var one = Describe();
        var moving = before.FindAll(static button => button.Tab != null);
        var second = chance.Next(3) switch
        {
            _ when isLeavingTab => Choose(chance, moving.Count > 0 ? moving : before, follows: true),
            0 => first,
            1 => Choose(chance, before),
            _ => Choose(chance, LookAround() is { Count: > 0 } after ? after : before),
        };
        Do(second with { Pause = Frames(Calm) });
        var two = Describe();
        if (Project.AppContext.AppPhase.Value != AppPhase.Base)
        {
            // A battle looks different each time.
            return null;
        }

        var quick = Repeat(first, second);
        if (quick == one || quick == two)
        {
            return null;
        }

        // Some windows offer something else each time. Only what happens every time counts.
        var isSure = Repeat(first) == one && Repeat(first with { Pause = Frames(Calm) }, second) == two && Repeat(first, second) == quick;
        return !isSure ? null : string.Concat(_calm.Select(static click => $"\n   calm: {click}"))
            + $"\n   {first}\n   {second}\n   after one: {one}\n   after two: {two}\n   but quick: {quick}";
    }

    private string Repeat(params ReadOnlySpan<QuickAction> clicks)
    {
        Begin();
        _calm.ForEach(click => Do(click with { Pause = Frames(Calm) }));
        Note();
        foreach (var click in clicks)
        {
            Do(click);
        }

        StepSeconds(Calm);
        return Describe();
    }

    private void Begin()
    {
        Reopen(_open);
        StepSeconds(Calm - Rest);
    }

    /// <summary>Returns all buttons that the player can press now.</summary>
    private List<Target> LookAround() => FindButtons().ConvertAll(static button => new Target(
        button.Name, ScriptedHand.PlaceOf(button.Node), button.Node.GetInParents<MainMenuWindow>() != null,
        button.Node.GetInParents<SwitchableWindow>()));

    /// <param name="follows">
    /// Whether the player clicks on the button's tab wherever it is at that moment. If it is outside the window, the
    /// click hits nothing.
    /// </param>
    private QuickAction Choose(Random chance, List<Target> buttons, bool follows = false)
    {
        var (name, place, _, tab) = buttons[chance.Next(buttons.Count)];
        var (held, pause) = (chance.Next(1, 10), chance.Next(chance.Next(2) == 0 ? 10 : LongestPause));
        return follows ? QuickAction.Click($"{name} {place:0} as it moves", Follow, held, pause) : QuickAction.Click(name, place, held, pause);

        Vector2 Follow()
        {
            var now = place.X + (tab?.Distance ?? 0f);
            return now > 0f && now < Stage.Size.X ? place with { X = now } : new Vector2(float.MinValue);
        }
    }

    private void Do(QuickAction action) => new ScriptedHand(Stage).Perform(action, StepTimed);

    private int Frames(float seconds) => (int)MathF.Ceiling(seconds / FrameSeconds);

    /// <summary>Remembers what the player has, so that <see cref="Describe"/> can tell what has changed.</summary>
    private void Note() => _owned = Count();

    private (int Gems, int Gold, int Levels) Count() => (User.Gems.Value, User.Gold.Value, User.AvailCards.Sum(static card => card.LevelIndex));

    /// <summary>Describes what the player sees and can press, and what they have gained or lost.</summary>
    private string Describe()
    {
        var toggles = new List<ToggleSlider>();
        Stage.Root.GetAllInChildren(toggles);
        var (now, windows) = (Count(), UIController.GetOpenedScreens() ?? []);
        return $"{string.Join(' ', windows)}, {Project.AppContext.AppPhase.Value}; "
            + $"{now.Gems - _owned.Gems} gems, {now.Gold - _owned.Gold} gold, {now.Levels - _owned.Levels} levels; "
            + $"{string.Concat(toggles.Select(static toggle => toggle.IsOn ? '1' : '0'))}; "
            + string.Join(", ", FindButtons().Select(static button => button.Name).Order(StringComparer.Ordinal));
    }

    /// <param name="Tab">The tab of home on which the button is; null if it is elsewhere.</param>
    private sealed record Target(string Name, Vector2 Place, bool IsTab, SwitchableWindow? Tab);
}
