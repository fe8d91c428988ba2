namespace Kesh.Client.Platform.Social;

/// <summary>Networks with player accounts, such as Google Play. The device itself counts as a network, too.</summary>
public enum SocialNets
{
    Unknown = 0,
    GooglePlay = 1,
    MobileDevice = 2,
    Brennic = 3,
    SignInWithApple = 4,
}
