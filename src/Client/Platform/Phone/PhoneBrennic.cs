/*
 * Offers sign-in through an object whose handlers work on two saved settings, the account's code
 * and its user id. Signing in opens a screen, stores the account that it hands back and then calls
 * the game's callback; logging out deletes both settings. The code's key alone decides whether
 * somebody is signed in, so both settings must be written and deleted together.
 */
using Kesh.Client.Platform.Tolv;
using Kesh.Client.Ui.Screens;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Phone;

/// <summary>
/// Signs the player in to their account of Brennic, the publisher's sign-in service. The phone remembers the account
/// until it is logged out.
/// </summary>
internal sealed class PhoneBrennic(PersistentSettings settings, PhoneNetwork network)
{
    private const string Code = "brennicCode";
    private const string UserId = "brennicUserId";

    /// <summary>Error code by which the game recognizes that the player has cancelled.</summary>
    private const int Cancelled = 51;
    private const int NobodyIsSignedIn = 1;

    /// <summary>
    /// getAuthInfo calls accept with a pair, the info and the error, one of which is null, whereas
    /// getCurrentUser picks between two methods.
    /// </summary>
    public IJavaObject Service => field ??= new JavaObject("TOLVBrennic")
    {
        ["loginWithScopes"] = args => SignIn((IJavaObject)args[1]!),
        ["logout"] = _ => Forget(),
        ["isLoggedIn"] = _ => settings.HasKey(Code),
        ["getCurrentUser"] = args => settings.HasKey(Code)
            ? ((IJavaObject)args[0]!).Call("onSuccess", User)
            : ((IJavaObject)args[0]!).Call("onError", CreateError(NobodyIsSignedIn, "Nobody is signed in")),
        ["getAuthInfo"] = args => settings.HasKey(Code)
            ? ((IJavaObject)args[0]!).Call("accept", Info, null)
            : ((IJavaObject)args[0]!).Call("accept", null, CreateError(NobodyIsSignedIn, "Nobody is signed in")),
    };

    /// <summary>
    /// The settings are read at each call, so this one cached object also fits after a sign-in with
    /// another account.
    /// </summary>
    private IJavaObject User => field ??= new JavaObject("TOLVAuthenticationUser")
    {
        ["userId"] = _ => settings.GetString(UserId),
        ["nick"] = static _ => "",
    };

    private IJavaObject Info => field ??= new JavaObject("TOLVAuthInfo")
    {
        ["getUserId"] = _ => settings.GetString(UserId),
        ["getUser"] = _ => User,
        ["accessToken"] = _ => settings.GetString(Code),
    };

    private static JavaObject CreateError(int code, string text) => new("TOLVError")
    {
        ["getErrorCode"] = _ => code,
        ["getErrorText"] = _ => text,
        ["getDomain"] = static _ => null,
    };

    private object? SignIn(IJavaObject callback)
    {
        ScreenType.PhoneSignIn.Open(new SignInQuestion(network, account =>
        {
            if (account == null)
            {
                // The settings stay untouched here, so a player who was signed in before remains
                // so.
                callback.Call("onError", CreateError(Cancelled, "The player thought better of it"));
                return;
            }

            // Store the account before calling onSuccess, because Info reads these settings when
            // the game asks it for the id or the code.
            settings.SetString(Code, account.Code);
            settings.SetString(UserId, account.UserId);
            settings.Save();
            callback.Call("onSuccess", Info);
        }));
        return null;
    }

    private object? Forget()
    {
        settings.DeleteKey(Code);
        settings.DeleteKey(UserId);
        settings.Save();
        return null;
    }
}
