using Kesh.Runtime;

namespace Kesh.Client.Platform.Tolv;

/// <summary>Starts the publisher's services on the phone.</summary>
public abstract class TOLVService
{
    private static readonly ServiceInstance<TOLVService> Instance = new(static () => new TOLVServiceAndroid());

    public abstract bool IsInitialized { get; }

    public static TOLVService getInstance() => Instance.Get();

    /// <param name="onServerData">
    /// Called with a JSON text when the publisher's servers have answered. The simulated phone never calls it.
    /// </param>
    /// <param name="parameters">Id and settings of the game.</param>
    /// <param name="external">Settings for additional services, such as sign-in networks.</param>
    public abstract void initWithParams(Action<string> onServerData, TOLVServiceParams parameters, TOLVExternalSDKParams external);

    /// <summary>
    /// Makes the phone check whether the game uses the services correctly. The game ignores the result and only logs
    /// that the check has finished.
    /// </summary>
    public abstract void checkIntegration();
}

internal sealed class TOLVServiceAndroid : TOLVService
{
    private const string Class = "ru.vantel.tolvservice.TOLVService";
    private bool _isInitialized;

    public override bool IsInitialized => _isInitialized;

    public override void initWithParams(Action<string> onServerData, TOLVServiceParams parameters, TOLVExternalSDKParams external)
    {
        var bridge = JavaBridge.Current;
        var serverData = new JavaObject("ru.vantel.tolvservice.TOLVServerData$TOLVServerDataDelegate")
        {
            ["loadServerDataDidFinished"] = args =>
            {
                var text = (args[0] as IJavaObject)?.Text("asJsonString") ?? "";
                TOLVDoOnMainThread.Execute(() => onServerData(text));
                return null;
            },
            ["loadPromoBannersDidFinished"] = static _ => null,
        };
        bridge.CallStatic(
            Class, "service", JavaBridge.Current.CurrentActivity, serverData,
            parameters.AppId, parameters.AppSecret, parameters.ToBundle().Java, external.ToBundle().Java);
        (bridge.CallStatic(TOLVOrbitraAndroid.Class, "getInstance") as IJavaObject)?.Call(
            "setOrbitraListener",
            new JavaObject("ru.vantel.tolvservice.TOLVOrbitra$TOLVOrbitraListener")
            {
                ["onInitComplete"] = static args =>
                {
                    Log.Info("TOLVOrbitraListenerProxy onInitComplete");
                    return (args[0] as IJavaObject)?.Call("trackLaunchManually", JavaBridge.Current.CurrentActivity);
                },
            });
        _isInitialized = true;
    }

    public override void checkIntegration() => JavaBridge.Current.GetStatic(Class, "instance")?.Call(
        "checkIntegration",
        new JavaObject("ru.vantel.tolvservice.TOLVIntegrationCheck$TOLVIntegrationCheckListener")
        {
            ["onCheckIntegrationResult"] = static _ =>
            {
                Log.Info("TOLVIntegrationCheckListenerProxy onCheckIntegrationResult");
                return null;
            },
        });
}
