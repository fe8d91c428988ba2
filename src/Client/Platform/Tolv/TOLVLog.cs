namespace Kesh.Client.Platform.Tolv;

/// <summary>The maker's own log, on the phone's side.</summary>
public abstract class TOLVLog
{
    private static readonly ServiceInstance<TOLVLog> Instance = new(static () => new TOLVLogAndroid());

    public static TOLVLog getInstance() => Instance.Get();

    public abstract void addLog(string text);
}

internal sealed class TOLVLogAndroid : TOLVLog
{
    /// <summary>Tells the game's lines from those of the phone's side.</summary>
    private const string Prefix = "TOLVKesh ";

    public override void addLog(string text) => JavaBridge.Current.CallStatic("ru.vantel.tolvservice.TOLVLog", "vp", Prefix + text);
}
