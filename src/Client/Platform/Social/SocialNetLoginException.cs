namespace Kesh.Client.Platform.Social;

/// <summary>
/// Thrown if the phone can't sign the player in, or if the server refuses to link an account or to end a link.
/// </summary>
public sealed class SocialNetLoginException(int code, string message) : Exception(message)
{
    public const int ERROR_BROWSER_NOT_FOUND = -110;
    public const int ERROR_USER_CANCELED_LOGIN = 51;
    public const int ERROR_USER_GOOGLE_PLAY_REGISTER = 12502;

    /// <summary>The server's error if the account belongs to another player.</summary>
    public const string ERROR_USER_LOGIN_CONFLICT = "ERROR_USER_LOGIN_CONFLICT";

    /// <summary>The server's error if the player is already linked to another account in the network.</summary>
    public const string ERROR_SOCNET_EXISTS = "ERROR_SOCNET_EXISTS";

    public enum ErrorCodeE { Other = 0, BrowserNotFound = 1, UserCanceledLogin = 2 }

    public ErrorCodeE ErrorCode => code switch
    {
        ERROR_BROWSER_NOT_FOUND => ErrorCodeE.BrowserNotFound,
        ERROR_USER_CANCELED_LOGIN => ErrorCodeE.UserCanceledLogin,
        _ => ErrorCodeE.Other,
    };
}
