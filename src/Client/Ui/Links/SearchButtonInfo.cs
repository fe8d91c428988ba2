using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;

namespace Kesh.Client.Ui.Links;

/// <summary>
/// A button in an open window. Two objects of this class are equal if their id, role and screen type are equal.
/// </summary>
public sealed class SearchButtonInfo : IEquatable<SearchButtonInfo>
{
    public string? RefId { get; init; }

    public ButtonRole ButtonRole { get; init; }

    public ScreenType ScreenType { get; init; }

    public ButtonReference? ButtonReference { get; init; }

    public ReferenceView? ReferenceView { get; init; }

    public Window? Window { get; init; }

    public bool Equals(SearchButtonInfo? other) =>
        other != null && RefId == other.RefId && ButtonRole == other.ButtonRole && ScreenType == other.ScreenType;

    public override bool Equals(object? obj) => Equals(obj as SearchButtonInfo);

    public override int GetHashCode() => HashCode.Combine(RefId, ButtonRole, ScreenType);
}
