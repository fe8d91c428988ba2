namespace Kesh.Client.Ui.Roles;

/// <summary>Films. A new member takes <see cref="StableName.Hash"/> of its name.</summary>
public enum VideoPlayerRole
{
    Unknown,

    AbilityVideo = -459705221,
}
