namespace Kesh.Client.Ui.Roles;

/// <summary>Roles of lists. The value of a new member is <see cref="StableName.Hash"/> of its name.</summary>
public enum ScrollerRole
{
    Unknown,

    Modules = -871204762, MailListScroller = -245215719, Items = -938831642,
}
