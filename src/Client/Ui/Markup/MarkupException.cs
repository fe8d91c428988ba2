namespace Kesh.Client.Ui.Markup;

/// <summary>Reports a mistake in a markup file, with its line.</summary>
public sealed class MarkupException(string file, int line, string problem) : FormatException($"{file}:{line}: {problem}")
{
    public int Line => line;
}
