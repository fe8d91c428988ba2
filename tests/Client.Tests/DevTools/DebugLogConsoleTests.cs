/*
 * Registers four test commands, runs typed lines through DebugLogConsole and compares what the
 * handlers appended to _calls. A_wrong_or_failing_command also reads the captured log, because a
 * failure must show up as a false result and a log line, not as an exception. The remaining tests
 * cover splitting a line at semicolons, the place of a command in the terminal, and watched values
 * that are read back from log lines.
 */
using Kesh.Client.DevTools;
using Kesh.Client.Foundation.Debugging;
using Kesh.Testing;

namespace Kesh.Client.Tests.DevTools;

public sealed class DebugLogConsoleTests : IDisposable
{
    private readonly CapturedLog _log = new();
    private readonly List<string> _calls = [];

    public DebugLogConsoleTests()
    {
        // The registry is static, but xUnit creates a new instance of this class for each case.
        // The same names are therefore added again and again, and the newest handler has to win,
        // or calls would land in the list of an earlier instance.
        ConsoleCommands.Add("test_none", "", () => _calls.Add("none"), ConsoleCategory.Fight, ConsoleSection.Battle);
        ConsoleCommands.Add("test_two", "", (int a, float b) => _calls.Add($"{a}/{b}"));
        ConsoleCommands.Add("test_text", "", (string text) => _calls.Add(text));
        // The handler returns a failed task instead of throwing, so the console has to await the
        // result to notice the failure.
        ConsoleCommands.Add("test_fail", "", () => Task.FromException(new InvalidOperationException("oh no")));
    }

    public void Dispose() => _log.Dispose();

    /// <summary>
    /// Inside quotes a doubled quote stands for one quote. A single text parameter takes the whole
    /// unquoted rest, and a comma after a number is dropped, so "3, 100," gives 3 and 100.
    /// </summary>
    [Theory]
    [InlineData("  test_none ", "none")]
    [InlineData("test_two -3 1.5", "-3/1.5")]
    [InlineData("test_text home", "home")]
    [InlineData("test_text \"two  words\"", "two  words")]
    [InlineData("test_text and more words", "and more words")]
    [InlineData("test_text \"\"", "")]
    [InlineData("test_text \"say \"\"a;b\"\"\"", "say \"a;b\"")]
    [InlineData("test_two 3, 100,", "3/100")]
    public async Task A_command_gets_the_typed_arguments(string text, string call)
    {
        Assert.True(await DebugLogConsole.ExecuteCommand(text));
        Assert.Equal([call], _calls);
    }

    /// <summary>
    /// Names are case-sensitive, and the number of arguments must match. 99999999999 doesn't fit
    /// into an int, and NaN, a decimal comma and a doubled comma are refused too.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("test_nobody")]
    [InlineData("TEST_NONE")]
    [InlineData("test_none 1")]
    [InlineData("test_two 1")]
    [InlineData("test_two 1 2 3")]
    [InlineData("test_two 1.5 2")]
    [InlineData("test_two 99999999999 2")]
    [InlineData("test_two 1 NaN")]
    [InlineData("test_two 1 2,5")]
    [InlineData("test_two 1,, 2")]
    [InlineData("test_fail")]
    public async Task A_wrong_or_failing_command_returns_false_and_throws_nothing(string text)
    {
        Assert.False(await DebugLogConsole.ExecuteCommand(text));
        Assert.Empty(_calls);
        // Empty text is the one case here that fails without a log line.
        Assert.Equal(text.Length > 0, _log.Lines.Any());
    }

    [Fact]
    public async Task Arguments_that_were_written_for_the_console_are_read_back_unchanged()
    {
        foreach (var argument in (string[])["", "a  b", "\"", "x\"\";y"])
        {
            Assert.True(await DebugLogConsole.ExecuteCommand(DebugLogConsole.Write("test_text", [argument])));
            Assert.Equal(argument, _calls[^1]);
        }
    }

    [Theory]
    [InlineData("a;b 1 ; ;c", "a|b 1|c")]
    [InlineData("a \"x;y\"; b", "a \"x;y\"|b")]
    [InlineData(" ; ", "")]
    public void Semicolons_separate_commands(string text, string commands) =>
        Assert.Equal(commands, string.Join('|', DebugLogConsole.SplitCommands(text)));

    [Fact]
    public void The_terminal_finds_a_place_for_every_command()
    {
        Assert.Equal(new ConsoleBlock(ConsoleCategory.Fight, ConsoleSection.Battle), ConsoleCommands.GetBlock("test_none"));
        Assert.Equal(new ConsoleBlock(ConsoleCategory.Dev, ConsoleSection.None), ConsoleCommands.GetBlock("nobody's"));
    }

    [Fact]
    public void Watched_values_follow_the_log()
    {
        using var log = Runtime.Log.AddSink((_, line) => WatchValues.OnLogMessageReceived(line));
        Runtime.Log.Watch("A \"screen\"", "Home");
        var heard = new List<string>();
        using var listening = R3.ObservableSubscribeExtensions.Subscribe(WatchValues.All["A \"screen\""], heard.Add);
        Runtime.Log.Watch("A \"screen\"", "Deck");
        Assert.Equal(["Home", "Deck"], heard);

        var known = WatchValues.All.Count;
        // A marker on the second line of a message, a cmd of the wrong type, cut-off JSON and
        // plain text must neither throw nor add a value.
        foreach (var line in (string[])["x : 1\nCPAPI:{\"cmd\":\"Other\",\"name\":\"x\"}", "CPAPI:{\"cmd\":1}", "CPAPI:[", "x : 1"])
        {
            WatchValues.OnLogMessageReceived(line);
        }

        Assert.Equal(known, WatchValues.All.Count);
    }
}
