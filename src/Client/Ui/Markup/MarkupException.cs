namespace Kesh.Client.Ui.Markup;

/// <summary>Reports a mistake in the file of a window or item, with its line.</summary>
public sealed class MarkupException(string file, int line, string problem) : FormatException($"{file}:{line}: {problem}")
{
    public int Line => line;
}
