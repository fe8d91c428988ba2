namespace Kesh.Client.Platform.Tolv;

/// <summary>Sends events to an analytics service through the phone.</summary>
public static class TOLVFirebase
{
    public static void trackEvent(string name, IReadOnlyDictionary<string, object?> parameters)
    {
        // Get the instance each time, because JavaBridge.Use can set another phone.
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
