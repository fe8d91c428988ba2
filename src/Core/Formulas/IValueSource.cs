namespace Kesh.Core.Formulas;

/// <summary>Provides the values for names in formulas, such as <c>cards.12.hp</c>.</summary>
public interface IValueSource
{
    /// <summary>
    /// Returns the number (as a float) or the record at the path, or the default if there is neither.
    /// </summary>
    object? ValueByPath(string path, object? defaultValue);
}
