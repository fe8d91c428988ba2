namespace Kesh.Client.Ui.Roles;

/// <summary>Virtualised lists. A new member takes <see cref="StableName.Hash"/> of its name.</summary>
public enum ScrollerRole
{
    Unknown,

    Modules = -871204762, MailListScroller = -245215719, Items = -938831642,
}
