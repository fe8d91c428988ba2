/*
 * Runs the testify console command inside a started game and judges it by two results: the Boolean
 * that the command returns and the summary that it writes to the log. Run starts a command and
 * waits for its end, and Report then picks the newest summary from the log. One test uses the
 * script main_road from the loaded content, while the other first swaps the modules in the loaded
 * DB for its own, so it must start the game before that.
 */
using Kesh.Client.DevTools;
using Kesh.Client.DevTools.UiTests;
using Kesh.Client.Ui.Links;
using Kesh.Client.Ui.Roles;
using Kesh.Content.Facts;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

public sealed class TestifyTests : GameFixture
{
    [Fact]
    public void The_script_main_road_passes_all_its_cases_even_twice()
    {
        PutMoneyIntoLetters();
        StartAtHome();
        Assert.True(Run("testify main_road"), Report());
        Assert.Contains("checked 5 cases, success: 5 (100%), failed: 0 (0%)", Report(), StringComparison.Ordinal);
        // A misspelt name must give false rather than count as a run without failures.
        Assert.False(Run("testify main_rode"));

        // The player has already done everything that the script does. The script must work once more anyway.
        Assert.True(Run("testify main_road"), Report());
    }

    /// <summary>
    /// Five of the script's cases fail, each in a different way. The cases after them must still run.
    /// </summary>
    [Fact]
    public void Failures_are_reported_with_their_steps()
    {
        StartAtHome();
        var button = new ButtonSelector { Screen = ScreenType.Home, Role = ButtonRole.Upgrade };
        // A has two failing steps, which shows that a case goes on after an error. D fails only
        // through the nested case E, and F is the one case that should pass.
        TestifyCase[] cases =
        [
            new() { Name = "A", Steps = [new() { Type = StepType.ClickWindowButton, ClickButtonSelector = button }, new() { Type = StepType.IsPlayingMusic }] },
            new() { Name = "B", Steps = [new() { Type = StepType.AddCards, IsAlias = true, AddCardsAmountAlias = "many" }] },
            new() { Name = "C", Steps = [new(), new() { Type = StepType.WaitSeconds, Seconds = 500 }] },
            new()
            {
                Name = "D",
                Steps = [new() { Type = StepType.RunCase, Count = 2, Case = new() { Name = "E", Steps = [new() { Type = StepType.IsPlayingMusic }] } }]
            },
            new()
            {
                Name = "H",
                Steps =
                [
                    new() { Type = StepType.ExecuteCommand, ExecuteCommandStr = "opem Bank" },
                    new() { Type = StepType.WaitWindowOpened, WaitScreenType = ScreenType.Bank }
                ]
            },
            new() { Name = "F", Steps = [new() { Type = StepType.CheckWindowOpened, CheckScreenTypeValue = ScreenType.Home }] },
            new() { Name = "G" },
        ];
        Project.Level.Get<DB>().GetFirst<Testify>().Modules =
        [
            null,
            new()
            {
                Name = "bad", TimeLimit = 20,
                Categories = [new() { Name = "all", Cases = [.. cases.Select(static test => new TestifyCaseWrap { Case = test, Ignore = test.Name == "G" })] }]
            },
        ];
        Assert.False(Run("testify all"));
        var report = Report();
        // A, B, C, D and H fail, F passes and G is ignored. 5 of 7 is 71.4% and 1 of 7 is 14.3%,
        // so the rounded shares add up to 99%.
        Assert.Contains("checked 7 cases, success: 1 (14%), failed: 5 (71%), ignored: 1 (14%)", report, StringComparison.Ordinal);
        Assert.Contains("1. A Error at step 0: \"Button not found:", report, StringComparison.Ordinal);
        Assert.Contains("A Error at step 1: \"Expected music is: Off\"", report, StringComparison.Ordinal);
        Assert.Contains("2. B Error at step 0:", report, StringComparison.Ordinal);
        // The wait of 500 seconds exceeds the module's TimeLimit of 20. This message counts steps
        // from 1, whereas the error messages count from 0, so the second step is "step 2" here.
        Assert.Contains("3. C on step 2 of type WaitSeconds. TimeOuted (20 sec.)", report, StringComparison.Ordinal);
        Assert.Contains(
            "5. H Error at step 0: \"The command failed: the log tells why\" \nH Error at step 1: \"Window Bank did not open\"",
            report, StringComparison.Ordinal);
        // Split returns one piece more than there are matches. Two matches prove that D repeats E
        // although its first run failed.
        Assert.Equal(2, report.Split("E Error at step 0").Length - 1);
        Assert.Contains("6. F - All steps passed!\n7. G - ignored", report, StringComparison.Ordinal);
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    /// <summary>
    /// Searches from the end, because a test may run the command more than once. Without a summary,
    /// the last 30 log lines explain a failed assertion.
    /// </summary>
    private string Report() =>
        Array.FindLast(Log, static line => line.Contains("Testify checked", StringComparison.Ordinal))
        ?? string.Join('\n', Log.TakeLast(30));

    private bool Run(string command)
    {
        var running = DebugLogConsole.ExecuteCommand(command);
        // Result is read only after completion, so reading it can't block the thread.
        Until(() => running.IsCompleted, command);
        return running.Result;
    }
}
