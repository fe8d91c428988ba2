namespace Kesh.Client.Platform.Social;

/// <summary>Networks in which players can have an account that leads to their game.</summary>
public enum SocialNets
{
    Unknown = 0,
    GooglePlay = 1,
    MobileDevice = 2,
    Brennic = 3,
    SignInWithApple = 4,
}
