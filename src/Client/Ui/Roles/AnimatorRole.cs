namespace Kesh.Client.Ui.Roles;

/// <summary>State machines that play clips. A new member takes <see cref="StableName.Hash"/> of its name.</summary>
public enum AnimatorRole
{
    Unknown, RefreshButton, MoneyIcon, StatUpgrade,
}
