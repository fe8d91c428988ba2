namespace Kesh.Client.Platform.Social;

/// <summary>The account with which the player is signed in to a network, such as Google Play.</summary>
/// <param name="UserId">Public id of the account.</param>
/// <param name="AccessToken">Secret token that gives access to the account. It must never be logged.</param>
public sealed record SocialAuthInfo(string UserId, string AccessToken, SocialNets SocNet)
{
    public override string ToString() => $"SocialAuthInfo: {UserId} of {SocNet}";
}
