namespace Kesh.Client.Ui.Roles;

/// <summary>Roles of video players. The value of a new member is <see cref="StableName.Hash"/> of its name.</summary>
public enum VideoPlayerRole
{
    Unknown,

    AbilityVideo = -459705221,
}
