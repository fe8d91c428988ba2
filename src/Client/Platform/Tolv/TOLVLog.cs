namespace Kesh.Client.Platform.Tolv;

/// <summary>The log of the publisher's service on the phone.</summary>
public abstract class TOLVLog
{
    private static readonly ServiceInstance<TOLVLog> Instance = new(static () => new TOLVLogAndroid());

    public static TOLVLog getInstance() => Instance.Get();

    public abstract void addLog(string text);
}

internal sealed class TOLVLogAndroid : TOLVLog
{
    /// <summary>Distinguishes the game's lines from those of the service.</summary>
    private const string Prefix = "TOLVKesh ";

    public override void addLog(string text) => JavaBridge.Current.CallStatic("ru.vantel.tolvservice.TOLVLog", "vp", Prefix + text);
}
