namespace Kesh.Client.Ui.Roles;

/// <summary>
/// Roles of state machines that play clips. The value of a new member is <see cref="StableName.Hash"/> of its name.
/// </summary>
public enum AnimatorRole
{
    Unknown, RefreshButton, MoneyIcon, StatUpgrade,
}
