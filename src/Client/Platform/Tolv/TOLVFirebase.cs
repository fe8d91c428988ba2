namespace Kesh.Client.Platform.Tolv;

/// <summary>Events for the analytics of another service, which the phone's side passes on.</summary>
public static class TOLVFirebase
{
    public static void trackEvent(string name, IReadOnlyDictionary<string, object?> parameters)
    {
        // The phone may make a new one at any time.
        if (JavaBridge.Current.CallStatic("ru.vantel.tolvservice.TOLVFirebaseAnalytics", "getInstance") is IJavaObject java)
        {
            java.Call("sendEvent", name, TOLVHelper.ToBundle(parameters).Java);
        }
        else
        {
            TOLVLog.getInstance().addLog("TOLVFirebase.trackEvent android firebase instance is null! Check firebase initialization");
        }
    }
}
