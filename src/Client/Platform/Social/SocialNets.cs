namespace Kesh.Client.Platform.Social;

/// <summary>
/// Networks whose accounts tell the server who the player is. The device itself counts as one of them.
/// </summary>
public enum SocialNets
{
    Unknown = 0,
    GooglePlay = 1,
    MobileDevice = 2,
    Brennic = 3,
    SignInWithApple = 4,
}
