using System.Globalization;
using System.Reflection;
using System.Text;
using Kesh.Runtime;

namespace Kesh.Client.DevTools;

/// <summary>
/// Runs commands that are written as text: a name, followed by arguments that are separated by spaces.
/// </summary>
/// <remarks>
/// An argument with spaces must be in double quotes, or come last. Within quotes, write a quotation mark twice. A comma
/// after a number is ignored.
/// </remarks>
public static class DebugLogConsole
{
    private static readonly Dictionary<string, ConsoleCommand> Commands = [];

    /// <summary>All commands, in the order in which they were first added.</summary>
    public static IEnumerable<ConsoleCommand> All => Commands.Values;

    /// <param name="name">Name of the command. An existing command with this name is replaced.</param>
    /// <param name="help">Description for the list of commands.</param>
    /// <param name="handler">
    /// Runs the command. Its parameters are the command's arguments and must be of type string, int or float. If it
    /// returns a task, the command ends with this task.
    /// </param>
    public static void AddCommand(string name, string help, Delegate handler)
    {
        var command = new ConsoleCommand(name, help, handler);
        if (Array.Find(command.Parameters, static type => type != typeof(string) && type != typeof(int) && type != typeof(float)) is { } odd)
        {
            throw new ArgumentException($"The command \"{name}\" can't get a {odd.Name} from a text.");
        }

        Commands[name] = command;
    }

    /// <summary>Runs a command without waiting for its end.</summary>
    public static void Run(string text) => ExecuteCommand(text).Forget($"#console# {text}");

    /// <summary>
    /// Returns a command as text. Each argument is in quotes, so that it can contain spaces or be empty.
    /// </summary>
    public static string Write(string name, IEnumerable<string> arguments) =>
        string.Join(' ', [name, .. arguments.Select(static argument => $"\"{argument.Replace("\"", "\"\"", StringComparison.Ordinal)}\"")]);

    /// <summary>Splits a text into commands, which are separated by semicolons.</summary>
    public static string[] SplitCommands(string text)
    {
        var (commands, start, isQuoted) = (new List<string>(), 0, false);
        for (var i = 0; i <= text.Length; i++)
        {
            if (i == text.Length || (text[i] == ';' && !isQuoted))
            {
                commands.Add(text[start..i].Trim());
                start = i + 1;
            }
            else if (text[i] == '"')
            {
                isQuoted = !isQuoted;
            }
        }

        return [.. commands.Where(static command => command.Length > 0)];
    }

    /// <summary>
    /// Whether the text is a command with valid arguments. Reports what is wrong. An empty text isn't reported.
    /// </summary>
    public static bool IsReadable(string text) => Read(text) != null;

    /// <summary>
    /// Runs a command and waits for its end. Returns false if it is invalid, fails or is cancelled. Errors are
    /// reported.
    /// </summary>
    public static async Task<bool> ExecuteCommand(string text)
    {
        if (Read(text) is not var (command, arguments))
        {
            return false;
        }

        try
        {
            LogHistory.TellForConsole(() => Log.Info($"#console# {text.Trim()}"));
            var result = command.Handler.Method.Invoke(
                command.Handler.Target, BindingFlags.DoNotWrapExceptions, null, arguments, CultureInfo.InvariantCulture);
            if (result is Task under)
            {
                await under;
            }

            LogHistory.TellForConsole(() => Log.Info($"#console# {command.Name} is done"));
            return true;
        }
        catch (OperationCanceledException)
        {
            return false;
        }
        catch (CommandRefused refusal)
        {
            ConsoleCommands.TellFailure(refusal.Message, refusal.InnerException is { } cause ? $": {cause}" : "");
            return false;
        }
        catch (Exception error)
        {
            ConsoleCommands.TellFailure($"The command \"{text.Trim()}\" failed", $": {error}");
            return false;
        }
    }

    /// <summary>
    /// Returns null if the text isn't a valid command. Reports what is wrong. An empty text isn't reported.
    /// </summary>
    private static (ConsoleCommand Command, object[] Arguments)? Read(string text)
    {
        var words = Split(text);
        if (words.Count == 0)
        {
            return null;
        }

        if (!Commands.TryGetValue(words[0], out var command))
        {
            ConsoleCommands.TellFailure($"There is no command \"{words[0]}\"");
            return null;
        }

        if (!TryRead(command, words, out var arguments))
        {
            ConsoleCommands.TellFailure($"It goes like this: {command}");
            return null;
        }

        return (command, arguments);
    }

    private static bool TryRead(ConsoleCommand command, List<string> words, out object[] arguments)
    {
        var types = command.Parameters;
        arguments = new object[types.Length];
        if (types is [.., var last] && last == typeof(string) && words.Count > types.Length + 1)
        {
            words[types.Length] = string.Join(' ', words[types.Length..]);
            words.RemoveRange(types.Length + 1, words.Count - types.Length - 1);
        }

        if (words.Count == types.Length && command.MayEndEarly)
        {
            words.Add("");
        }

        if (words.Count != types.Length + 1)
        {
            return false;
        }

        for (var i = 0; i < types.Length; i++)
        {
            var word = words[i + 1];
            if (types[i] == typeof(string))
            {
                arguments[i] = word;
            }
            else if (types[i] == typeof(int) && int.TryParse(WithoutComma(word), NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var number))
            {
                arguments[i] = number;
            }
            else if (types[i] == typeof(float) && float.TryParse(WithoutComma(word), NumberStyles.Float, CultureInfo.InvariantCulture, out var real)
                && float.IsFinite(real))
            {
                arguments[i] = real;
            }
            else
            {
                return false;
            }
        }

        return true;
    }

    private static ReadOnlySpan<char> WithoutComma(string number) => number.EndsWith(',') ? number.AsSpan(0, number.Length - 1) : number;

    private static List<string> Split(string text)
    {
        var words = new List<string>();
        var word = new StringBuilder();
        var (isQuoted, isWord) = (false, false);
        for (var i = 0; i < text.Length; i++)
        {
            var c = text[i];
            if (c == '"' && isQuoted && i + 1 < text.Length && text[i + 1] == '"')
            {
                word.Append(c);
                i++;
            }
            else if (c == '"')
            {
                (isQuoted, isWord) = (!isQuoted, true);
            }
            else if (isQuoted || !char.IsWhiteSpace(c))
            {
                word.Append(c);
                isWord = true;
            }
            else if (isWord)
            {
                EndWord();
            }
        }

        if (isWord)
        {
            EndWord();
        }

        return words;

        void EndWord()
        {
            words.Add(word.ToString());
            word.Clear();
            isWord = false;
        }
    }
}
