namespace Kesh.Client.Ui.Roles;

/// <summary>Text fields. A new member takes <see cref="StableName.Hash"/> of its name.</summary>
public enum TextInputRole
{
    Unknown,

    Username = -567607658, Code = 1414246029, Name = -1966747349,
}
