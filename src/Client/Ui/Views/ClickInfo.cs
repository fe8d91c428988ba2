using Kesh.Client.Ui.Roles;

namespace Kesh.Client.Ui.Views;

/// <summary>What the bus tells of every click on a button of an open screen.</summary>
public readonly record struct ClickInfo(ScreenType Screen, ButtonRole ButtonRole, string? Id, List<string>? Tags);
