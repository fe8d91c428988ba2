/*
 * Gives the game receivers for its analytics calls: objects that map method names to handlers,
 * most of which drop their arguments and return null. Log is the exception that writes its message
 * to the game's own log.
 */
using Kesh.Client.Platform.Tolv;

namespace Kesh.Client.Platform.Phone;

/// <summary>Accepts the reports about players but doesn't send them anywhere.</summary>
internal static class PhoneAnalytics
{
    /// <summary>
    /// checkIntegration calls back before it returns. The brackets in [null] pass one argument that
    /// is null; a bare null would become the argument array itself.
    /// </summary>
    public static IJavaObject Service { get; } = new JavaObject("TOLVService")
    {
        ["service"] = static _ => null,
        ["checkIntegration"] = static args => ((IJavaObject)args[0]!).Call("onCheckIntegrationResult", [null]),
    };

    public static IJavaObject Log { get; } = new JavaObject("TOLVLog")
    {
        ["vp"] = static args =>
        {
            Runtime.Log.Info($"#tolv# {args[0]}");
            return null;
        },
    };

    public static IJavaObject Metrics { get; } = new JavaObject("TOLVMetrics") { ["addMetric"] = static _ => null };

    public static IJavaObject Firebase { get; } = new JavaObject("TOLVFirebaseAnalytics") { ["sendEvent"] = static _ => null };

    public static IJavaObject Tracker { get; } = new JavaObject("TOLVOrbitra")
    {
        ["setOrbitraListener"] = static _ => null,
        ["trackRegistrationEvent"] = static _ => null,
        ["trackLoginEvent"] = static _ => null,
    };
}
