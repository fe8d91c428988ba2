namespace Kesh.Client.Ui.Markup;

/// <summary>Says what is wrong in a screen's file, and where.</summary>
public sealed class MarkupException(string file, int line, string problem) : FormatException($"{file}:{line}: {problem}")
{
    public int Line => line;
}
