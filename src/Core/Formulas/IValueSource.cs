namespace Kesh.Core.Formulas;

/// <summary>Provides the values for names in formulas, such as <c>cards.12.hp</c>.</summary>
public interface IValueSource
{
    /// <summary>Returns a number as a float, a record, or the default if there is nothing at the path.</summary>
    object? ValueByPath(string path, object? defaultValue);
}
