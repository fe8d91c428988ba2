using Kesh.Runtime;

namespace Kesh.Client.Platform.Tolv;

/// <summary>Starts everything that the maker's service offers.</summary>
public abstract class TOLVService
{
    private static readonly ServiceInstance<TOLVService> Instance = new(static () => new TOLVServiceAndroid());

    public abstract bool IsInitialized { get; }

    public static TOLVService getInstance() => Instance.Get();

    /// <param name="onServerData">Gets a JSON text when the maker's servers have answered.</param>
    /// <param name="parameters">Who the game is.</param>
    /// <param name="external">What else to start.</param>
    public abstract void initWithParams(Action<string> onServerData, TOLVServiceParams parameters, TOLVExternalSDKParams external);

    /// <summary>Lets the phone's side look for mistakes in how the game uses it.</summary>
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
