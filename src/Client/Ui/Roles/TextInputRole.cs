namespace Kesh.Client.Ui.Roles;

/// <summary>Roles of text fields. The value of a new member is <see cref="StableName.Hash"/> of its name.</summary>
public enum TextInputRole
{
    Unknown,

    Username = -567607658, Code = 1414246029, Name = -1966747349,
}
