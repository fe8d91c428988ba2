using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;

namespace Kesh.Client.Ui.Links;

/// <summary>A live button. Two are the same when id, role and screen are, whatever stands behind them.</summary>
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
