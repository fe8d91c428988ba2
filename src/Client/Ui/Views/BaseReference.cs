namespace Kesh.Client.Ui.Views;

/// <summary>An element or state that is registered in a view, so that code can find it.</summary>
public abstract class BaseReference
{
    /// <summary>A note in the view's file for developers who use the element.</summary>
    public string Comment { get; init; } = "";
}

/// <summary>A registered element or state with its role, if it has one. Several may have the same role.</summary>
public abstract class BaseReference<TRole> : BaseReference
    where TRole : struct, Enum
{
    public required TRole Role { get; init; }

    public bool HasRole => !Is(default);

    public bool Is(TRole role) => EqualityComparer<TRole>.Default.Equals(Role, role);
}
