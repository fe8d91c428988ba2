namespace Kesh.Client.Ui.Roles;

/// <summary>Roles of toggles. The value of a new member is <see cref="StableName.Hash"/> of its name.</summary>
public enum ToggleRole
{
    Unknown, Music,

    PersonalInfo = 2044646198, All = -63484587, TestCase = 1548495938, Sound = 1554795451,
    PushNotifications = -1671935706,
}
