/*
 * Answers each request with one shared error, so callers can use the same code path whether or not
 * the network exists.
 */
namespace Kesh.Client.Platform.Tolv.Authentication;

/// <summary>Stands in for networks that the phone doesn't support. No player is ever signed in.</summary>
internal sealed class TOLVAuthenticationEditor : TOLVAuthentication
{
    private static readonly TOLVError NotSupported = new(1000, "The editor is not supported");

    /// <summary>
    /// completion runs before this method returns, so callers must have any state that it uses
    /// ready before the call.
    /// </summary>
    public override void loginWithScopes(
        IReadOnlyList<TOLVAuthenticationScope> scopes, Action<TOLVAuthenticationCredential?, TOLVError?> completion) =>
        completion(null, NotSupported);

    public override void logout()
    {
    }

    public override bool isLoggedIn() => false;

    public override void getCurrentUser(Action<TOLVAuthenticationUser?, TOLVError?> completion) => completion(null, NotSupported);

    public override void getAccessToken(Action<TOLVAuthenticationAccessToken?, TOLVError?> completion) => completion(null, NotSupported);
}
