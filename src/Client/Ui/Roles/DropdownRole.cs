namespace Kesh.Client.Ui.Roles;

/// <summary>Roles of dropdowns. The value of a new member is <see cref="StableName.Hash"/> of its name.</summary>
public enum DropdownRole
{
    Unknown,

    Language = 467416376, Card = 762135924, Level = 1594932300, Player = 1875862075, Opponent = -521246895,
}
