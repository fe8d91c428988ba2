namespace Kesh.Client.Ui.Views;

/// <summary>An element that a view lists for the code.</summary>
public abstract class BaseReference
{
    /// <summary>A word of the author to whoever writes the code.</summary>
    public string Comment { get; init; } = "";
}

/// <summary>An element under its role. Several may share one.</summary>
public abstract class BaseReference<TRole> : BaseReference
    where TRole : struct, Enum
{
    public required TRole Role { get; init; }

    public bool HasRole => !Is(default);

    public bool Is(TRole role) => EqualityComparer<TRole>.Default.Equals(Role, role);
}
