namespace Kesh.Client.Platform.Social;

/// <summary>Who is signed in to a network.</summary>
/// <param name="UserId">His public number there.</param>
/// <param name="AccessToken">Opens his account: never logged.</param>
/// <param name="SocNet">The network.</param>
public sealed record SocialAuthInfo(string UserId, string AccessToken, SocialNets SocNet)
{
    public override string ToString() => $"SocialAuthInfo: {UserId} of {SocNet}";
}
