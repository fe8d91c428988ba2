namespace Kesh.Core.Formulas;

/// <summary>What a formula's names lead to, such as <c>cards.12.hp</c>.</summary>
public interface IValueSource
{
    /// <summary>A number as a float, a record, or the default when the path leads nowhere.</summary>
    object? ValueByPath(string path, object? defaultValue);
}
