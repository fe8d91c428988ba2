/*
 * Forwards the game's age check settings to the phone. getInstance returns the object that
 * ServiceInstance keeps, and its Parameters wraps the Java parameters object that was fetched when
 * it was created. If either Java lookup gives no object, the wrapper holds null and settings are
 * ignored without an error.
 */
namespace Kesh.Client.Platform.Tolv;

/// <summary>Settings for the publisher's check of the player's age.</summary>
public abstract class TOLVCOPPA
{
    private static readonly ServiceInstance<TOLVCOPPA> Instance = new(static () => new TOLVCOPPAAndroid());

    public abstract TOLVCOPPAParameters Parameters { get; }

    public static TOLVCOPPA getInstance() => Instance.Get();
}

public abstract class TOLVCOPPAParameters
{
    public abstract bool DisableAccessForUnderagedUsers { set; }

    /// <summary>Sets the game's own page on which parents enter their e-mail address.</summary>
    public abstract void SetCustomEmailEnterFilePath(string path);
}

internal sealed class TOLVCOPPAAndroid : TOLVCOPPA
{
    public override TOLVCOPPAParameters Parameters { get; } = new AndroidParameters(
        (JavaBridge.Current.CallStatic("ru.vantel.tolvservice.coppa.TOLVCOPPA", "getInstance") as IJavaObject)
        ?.Call("getParameters") as IJavaObject);

    private sealed class AndroidParameters(IJavaObject? java) : TOLVCOPPAParameters
    {
        public override bool DisableAccessForUnderagedUsers
        {
            set => java?.Call("setRestrictEnabled", value);
        }

        public override void SetCustomEmailEnterFilePath(string path)
        {
            // An empty path isn't sent, so it can't be used to clear a page that was set earlier.
            if (path.Length > 0)
            {
                java?.Call("setEmailFile", path);
            }
        }
    }
}
