using Kesh.Client.Platform.Tolv;
using Kesh.Client.Platform.Tolv.Authentication;
using Kesh.Client.Ui.Roles;
using Kesh.Content.Facts;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Social;

/// <summary>The names of the networks, and functions to sign in to them.</summary>
public static class SocialNetsExt
{
    /// <summary>User id that stands for a failed login.</summary>
    private const string UnknownId = "UnknownID";

    /// <summary>The networks' names, with the values of <see cref="SocialNets"/> as indexes.</summary>
    private static readonly (string Id, string TokenId, string Name, StateRole State)[] Nets =
    [
        ("", "", "Stub", StateRole.Unknown),
        ("gp", "access_token", "GooglePlay", StateRole.Google),
        ("mob", "device_id", "Mobile", StateRole.Unknown),
        ("bn", "access_token", "Brennic", StateRole.Brennic),
        ("siwa", "userid", "Apple ID", StateRole.SignWithApple),
    ];

    /// <summary>Returns the id that the server uses for the network.</summary>
    public static string GetNetIdServer(this SocialNets net) => Find(net).Id;

    /// <summary>Returns the name that players see.</summary>
    public static string GetNetIdString(this SocialNets net) => Find(net).Name;

    /// <summary>Returns the state that shows the network's elements in a window.</summary>
    public static StateRole GetStateRole(this SocialNets net) => Find(net).State;

    /// <summary>Returns the name of the network's first token in requests.</summary>
    public static string GetServerFirstTokenId(this SocialNets net) => Find(net).TokenId;

    public static string GetFirstToken(this SocialNets net, SocialAuthInfo info) => net switch
    {
        SocialNets.GooglePlay or SocialNets.Brennic => info.AccessToken,
        SocialNets.SignInWithApple => info.UserId,
        _ => "",
    };

    /// <summary>
    /// Whether this build allows the network. Google Play needs a client id in the settings of the build.
    /// </summary>
    public static bool IsSocNetAvailable(this SocialNets net, PlatformConf conf) => net switch
    {
        SocialNets.SignInWithApple => TOLVAuthenticationSignInWithApple.isFeatureAvailable(),
        SocialNets.GooglePlay => conf.GooglePlayWebClientId.Length > 0,
        _ => true,
    };

    /// <summary>
    /// Returns null for the device and for unknown networks. If the phone doesn't support the network, the result is an
    /// object whose requests fail.
    /// </summary>
    public static TOLVAuthentication? GetTolvAuthentication(this SocialNets net) => net switch
    {
        SocialNets.GooglePlay => TOLVAuthenticationGoogleGames.getInstance(),
        SocialNets.Brennic => TOLVAuthenticationBrennic.getInstance(),
        SocialNets.SignInWithApple => TOLVAuthenticationSignInWithApple.getInstance(),
        _ => null,
    };

    public static bool IsLoggedIn(this SocialNets net, bool shouldLogResult = false)
    {
        var isLoggedIn = net.GetTolvAuthentication()?.isLoggedIn() == true;
        if (shouldLogResult)
        {
            Log.Info($"#social# IsLoggedIn: {net} = {isLoggedIn}");
        }

        return isLoggedIn;
    }

    /// <summary>Signs the player in. If they cancel the sign-in, the task never completes.</summary>
    public static Task Login(this SocialNets net)
    {
        Log.Info($"#social# Login to {net}");
        if (net.IsLoggedIn())
        {
            return Task.CompletedTask;
        }

        var login = new TaskCompletionSource();
        TOLVAuthenticationScope[] scopes = net == SocialNets.SignInWithApple ? [TOLVAuthenticationScope.SIWAFullName] : [];
        Log.Info($"#social# {net} loginWithScopes [{string.Join(',', scopes)}]");
        net.GetTolvAuthentication()!.loginWithScopes(scopes, (credential, error) =>
        {
            Log.Info($"#social# {net} {credential?.UserIdentifier} {error}");
            if (error == null && credential is { UserIdentifier: not UnknownId })
            {
                login.TrySetResult();
                return;
            }

            error ??= new TOLVError(int.MinValue, $"credential.UserIdentifier == {UnknownId}");
            if (net == SocialNets.GooglePlay && error.Description.Contains($"{SocialNetLoginException.ERROR_USER_GOOGLE_PLAY_REGISTER}"))
            {
                Log.Info($"#social# Skip {net}, error: {error.Description}");
                return;
            }

            Log.Info($"#social# Failed login to {net}, error: {error.Description}");
            if (error.Code != SocialNetLoginException.ERROR_USER_CANCELED_LOGIN)
            {
                login.TrySetException(new SocialNetLoginException(error.Code, error.Description));
            }
        });
        return login.Task;
    }

    public static void Logout(this SocialNets net)
    {
        Log.Info($"#social# Logout {net}");
        net.GetTolvAuthentication()?.logout();
        Log.Info($"#social# Logout complete {net}");
    }

    /// <summary>Returns the account that is signed in, with its secret token. Throws if there is none.</summary>
    public static async Task<SocialAuthInfo> GetAuthInfo(this SocialNets net)
    {
        if (net.GetTolvAuthentication() is not { } network || !network.isLoggedIn())
        {
            throw new InvalidOperationException($"{net} authInfo is null!");
        }

        var (token, error) = await Ask<TOLVAuthenticationAccessToken>(network.getAccessToken);
        if (token == null)
        {
            throw new InvalidOperationException($"{net} getAccessToken error {error}");
        }

        Log.Info($"#social# Received the token of {net}");
        (var user, error) = await Ask<TOLVAuthenticationUser>(network.getCurrentUser);
        if (user == null)
        {
            throw new InvalidOperationException($"{net} getCurrentUser error {error}");
        }

        Log.Info($"#social# Received CurrentUser {user}");
        return new SocialAuthInfo(user.UserId, token.AccessToken, net);
    }

    private static (string Id, string TokenId, string Name, StateRole State) Find(SocialNets net) =>
        (uint)net < (uint)Nets.Length ? Nets[(int)net] : ("", "", "", StateRole.Unknown);

    private static Task<(T? Result, TOLVError? Error)> Ask<T>(Action<Action<T?, TOLVError?>> ask)
        where T : class
    {
        var answer = new TaskCompletionSource<(T?, TOLVError?)>();
        ask((result, error) => answer.TrySetResult((result, error)));
        return answer.Task;
    }
}
