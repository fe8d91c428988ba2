namespace Kesh.Client.Platform.Social;

/// <summary>Where else a player may have an account that leads to his game.</summary>
public enum SocialNets
{
    Unknown = 0,
    GooglePlay = 1,
    MobileDevice = 2,
    Brennic = 3,
    SignInWithApple = 4,
}
