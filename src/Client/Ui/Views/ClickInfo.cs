using Kesh.Client.Ui.Roles;

namespace Kesh.Client.Ui.Views;

/// <summary>Reports that the player has clicked a button in an open window.</summary>
public readonly record struct ClickInfo(ScreenType Screen, ButtonRole ButtonRole, string? Id, List<string>? Tags);
