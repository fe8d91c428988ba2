/*
 * Runs the requested test modules one after another in the live game and tells whether they
 * passed. `RunTestsAndUploadEach` checks the names, claims the only run, and for each name runs
 * the tests, reads their errors and then makes the report. `RunModule` goes through the categories
 * and cases that aren't ignored, and `RunCase` holds each test to the module's time limit. Results
 * are kept in the `TestifyCaseWrap` entries, and making the report clears them, so they must be
 * read before that.
 */
using Kesh.Client.DevTools.Commands;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.DevTools.UiTests;

/// <summary>
/// Scripted tests of the running game, which press its buttons and check what it shows. They are in
/// <c>assets/facts/Testify.json</c>.
/// </summary>
public sealed class Testify : Fact
{
    /// <summary>
    /// Whether tests are running. Only one run is possible at a time, because each test needs the whole game.
    /// </summary>
    private static bool _isRunning;

    /// <summary>
    /// Entries can be null; `Find` leaves those out.
    /// </summary>
    public List<TestifyModule?> Modules { get; set; } = [];

    /// <summary>
    /// Runs the modules with the given names, and logs and uploads a report for each name. An empty name or "all"
    /// stands for all modules.
    /// </summary>
    /// <returns>Whether all tests have passed.</returns>
    public async Task<bool> RunTestsAndUploadEach(IReadOnlyList<string> moduleNames)
    {
        // All names are checked before anything runs, so one unknown name refuses the whole
        // request. An empty list gets through, runs nothing and returns true.
        if (moduleNames.FirstOrDefault(name => !Find(name).Any()) is { } unknown)
        {
            throw new CommandRefused($"There is no module \"{unknown}\" but {string.Join(", ", Find("").Select(static module => $"\"{module.Name}\""))}");
        }

        if (_isRunning)
        {
            throw new CommandRefused("Tests are running already");
        }

        // There is no await between the check above and this line, so another run can't start in
        // between on the same thread.
        _isRunning = true;
        try
        {
            var (reports, total, passed) = ("", TimeSpan.Zero, true);
            foreach (var name in moduleNames)
            {
                var duration = await RunModule(name);
                total += duration;
                // Must come before `GetLogAndReset`, which empties the errors that this line looks
                // for.
                passed &= !Find(name).Any(static module => module.Categories.Exists(static category => category.Cases.Exists(static entry => entry.HasError)));
                var report = TestifyUtils.GetLogAndReset(Find(name), name, duration);
                ConsoleCommands.Tell(report);
                reports += report;
                await Send(report);
            }

            // With a single name, this summary would only repeat the report just sent.
            if (moduleNames.Count > 1)
            {
                await Send($"Total duration: {total:dd\\.hh\\:mm\\:ss} \n{reports}");
            }

            return passed;
        }
        finally
        {
            // Also reached after an exception. Otherwise, later runs would be refused.
            _isRunning = false;
        }
    }

    /// <summary>Uploads a report. If that fails, logs the reason.</summary>
    private static async Task Send(string report)
    {
        try
        {
            await LogCommands.Upload(report);
        }
        catch (CommandRefused refusal)
        {
            Log.Error($"#testify# {refusal.Message}");
        }
    }

    /// <summary>
    /// "ALL" works as "all" does, but a module's own name must match in case. The query is
    /// evaluated anew each time a caller goes through it.
    /// </summary>
    private IEnumerable<TestifyModule> Find(string name) => Modules.OfType<TestifyModule>()
        .Where(module => name.Length == 0 || name.Equals("all", StringComparison.OrdinalIgnoreCase) || module.Name == name);

    private async Task<TimeSpan> RunModule(string name)
    {
        var clock = ConsoleCommands.Get<Foundation.GameOptions>().Clock;
        var start = clock.GetTimestamp();
        using var noPreset = Streams.Subscribe<int>(DebugEvent.UserImportNotFound, static preset => Log.Error($"User Import with {preset} not found"));
        using var noWindow = Streams.Subscribe<ScreenType>(
            UiEvent.TestifyWaitWindowOpenedFailed, static screen => Log.Error($"Window does not opened yet {screen}, can't wait longer"));
        foreach (var module in Find(name))
        {
            // Clears results that remain if an earlier run broke off before its report.
            module.Reset();
            foreach (var category in module.Categories.Where(static category => !category.Ignore))
            {
                foreach (var entry in category.Cases.Where(static entry => entry is { Ignore: false, Case: not null }))
                {
                    await RunCase(category, entry, module.TimeLimit);
                }
            }
        }

        return clock.GetElapsedTime(start);
    }

    private static async Task RunCase(TestifyCategory category, TestifyCaseWrap entry, int timeLimit)
    {
        using var stop = new CancellationTokenSource();
        var test = entry.Case!;
        var running = test.Run(category.PredCase, category.KeyValuePairs, entry, stop.Token);
        if (timeLimit <= 0)
        {
            await running;
            return;
        }

        using var ended = new CancellationTokenSource();
        var limit = Waits.WaitSecondsRealtime(timeLimit, ended.Token);
        if (await Task.WhenAny(running, limit) == running)
        {
            // Ends the timer, which would otherwise go on until the limit.
            await ended.CancelAsync();
            // The test has already ended; awaiting it only passes on its exception, if there is
            // one.
            await running;
            return;
        }

        // The index is -1 during the steps that come before the test, so the message then says
        // step 0 and leaves the type empty. Index 2 is reported as step 3.
        var step = test.CurrentStepIndex;
        entry.Error = $"{test.Name} on step {step + 1} of type {(step < 0 ? "" : $"{test.Steps[step].Type}")}. TimeOuted ({timeLimit} sec.)\n";
        Log.Error($"#testify# {entry.Error.TrimEnd()}");
        // Cancelled after the error is stored. The catch filter in `TestifyCase.Run` lets
        // exceptions through once the token is cancelled, so the test adds no second error.
        await stop.CancelAsync();
    }
}
