namespace Kesh.Client.Platform.Tolv.Authentication;

/// <summary>
/// Signs the player in to a gaming network, such as Google Games. Callbacks are called on the main thread, with a
/// result or an error.
/// </summary>
public abstract class TOLVAuthentication
{
    /// <summary>Object to notify when the network has logged the player out. Currently, it is never notified.</summary>
    public ITOLVAuthenticationDelegate? Delegate { get; set; }

    public abstract void loginWithScopes(
        IReadOnlyList<TOLVAuthenticationScope> scopes, Action<TOLVAuthenticationCredential?, TOLVError?> completion);

    public abstract void logout();

    public abstract bool isLoggedIn();

    public abstract void getCurrentUser(Action<TOLVAuthenticationUser?, TOLVError?> completion);

    public abstract void getAccessToken(Action<TOLVAuthenticationAccessToken?, TOLVError?> completion);

    /// <summary>Creates the service. If the phone doesn't support the network, all its requests fail.</summary>
    internal static TOLVAuthentication Create(TOLVAuthenticationNetwork network)
    {
        var java = network switch
        {
            TOLVAuthenticationNetwork.GoogleGames => "ru.vantel.tolvservice.googlegames.TOLVGoogleGames",
            TOLVAuthenticationNetwork.Brennic => "ru.vantel.tolvservice.brennic.TOLVBrennic",
            _ => null,
        };
        return java != null && JavaBridge.Current.CallStatic(java, "getInstance") is IJavaObject service
            ? new TOLVAuthenticationAndroid(service, network)
            : new TOLVAuthenticationEditor();
    }
}

public interface ITOLVAuthenticationDelegate
{
    void onLogout(TOLVAuthenticationNetwork network);
}

public static class TOLVAuthenticationGoogleGames
{
    private static readonly ServiceInstance<TOLVAuthentication> Instance =
        new(static () => TOLVAuthentication.Create(TOLVAuthenticationNetwork.GoogleGames));

    public static TOLVAuthentication getInstance() => Instance.Get();
}

/// <summary>The publisher's own network.</summary>
public static class TOLVAuthenticationBrennic
{
    private static readonly ServiceInstance<TOLVAuthentication> Instance =
        new(static () => TOLVAuthentication.Create(TOLVAuthenticationNetwork.Brennic));

    public static TOLVAuthentication getInstance() => Instance.Get();
}

public static class TOLVAuthenticationSignInWithApple
{
    private static readonly ServiceInstance<TOLVAuthentication> Instance =
        new(static () => TOLVAuthentication.Create(TOLVAuthenticationNetwork.SignInWithApple));

    public static TOLVAuthentication getInstance() => Instance.Get();

    /// <summary>
    /// Whether players can sign in with Apple. Always false, because the game uses the services of an Android phone.
    /// </summary>
    public static bool isFeatureAvailable() => false;
}
