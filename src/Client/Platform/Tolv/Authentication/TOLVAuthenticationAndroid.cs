/*
 * Turns each request into a call by method name on the phone's Java service, and the answers into
 * records tagged with the network given at construction. Requests with a completion pass a
 * listener object whose entries hand their result to Post, which runs completion through
 * TOLVDoOnMainThread. logout and isLoggedIn need no listener and call the service directly.
 */
namespace Kesh.Client.Platform.Tolv.Authentication;

/// <summary>
/// Signs the player in to an account network, such as the publisher's own, through the phone's service for that
/// network.
/// </summary>
internal sealed class TOLVAuthenticationAndroid(IJavaObject java, TOLVAuthenticationNetwork network) : TOLVAuthentication
{
    private const string Package = "ru.vantel.tolvservice";

    /// <summary>
    /// Scopes cross over as their enum names, so SIWAFullName is sent as the text "SIWAFullName",
    /// and renaming a member changes what the service receives.
    /// </summary>
    public override void loginWithScopes(
        IReadOnlyList<TOLVAuthenticationScope> scopes, Action<TOLVAuthenticationCredential?, TOLVError?> completion) => java.Call(
            "loginWithScopes",
            scopes.Select(static scope => $"{scope}").ToArray(),
            Callback($"{Package}.authentication.TOLVLoginCallback", ToCredential, completion));

    public override void logout() => java.Call("logout");

    public override bool isLoggedIn() => java.Call("isLoggedIn") is true;

    public override void getCurrentUser(Action<TOLVAuthenticationUser?, TOLVError?> completion) =>
        java.Call("getCurrentUser", Callback($"{Package}.authentication.TOLVAuthentication$UserCallback", ToUser, completion));

    /// <summary>
    /// One accept call carries both outcomes, the token info in args[0] and the error in args[1],
    /// so the two-method listener from Callback doesn't fit here.
    /// </summary>
    public override void getAccessToken(Action<TOLVAuthenticationAccessToken?, TOLVError?> completion) => java.Call(
        "getAuthInfo",
        new JavaObject($"{Package}.utils.optional.BiConsumer")
        {
            ["accept"] = args =>
            {
                var token = args[0] is IJavaObject info ? ToToken(info) : null;
                return Post(() => completion(token, TOLVHelper.ToError(args[1])));
            },
        });

    private static object? Post(Action action)
    {
        TOLVDoOnMainThread.Execute(action);
        return null;
    }

    /// <summary>
    /// read runs inside the posted action, not while the service is calling. If ToError returns
    /// null, a default TOLVError takes its place, so completion can tell a failure by its non-null
    /// error.
    /// </summary>
    private static JavaObject Callback<T>(string type, Func<IJavaObject, T> read, Action<T?, TOLVError?> completion)
        where T : class => new(type)
        {
            ["onSuccess"] = args => Post(() => completion(read((IJavaObject)args[0]!), null)),
            ["onError"] = args => Post(() => completion(null, TOLVHelper.ToError(args[0]) ?? new TOLVError())),
        };

    private TOLVAuthenticationCredential ToCredential(IJavaObject info) => new(
        info.Text("getUserId"), info.Call("getUser") is IJavaObject user ? ToUser(user) : null, ToToken(info), network);

    private TOLVAuthenticationAccessToken ToToken(IJavaObject info) => new(info.Text("accessToken"), network);

    private TOLVAuthenticationUser ToUser(IJavaObject user) => new(user.Text("userId"), user.Text("nick"), network);
}
