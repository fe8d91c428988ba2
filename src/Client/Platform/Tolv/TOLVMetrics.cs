/*
 * Passes each measurement directly to a static method of the phone's metrics class. The object
 * that getInstance returns holds no state, and each call goes to the bridge that is current at
 * that time.
 */
namespace Kesh.Client.Platform.Tolv;

/// <summary>Sends measurements of the game to the publisher.</summary>
public abstract class TOLVMetrics
{
    private static readonly ServiceInstance<TOLVMetrics> Instance = new(static () => new TOLVMetricsAndroid());

    public static TOLVMetrics getInstance() => Instance.Get();

    public abstract void AddMetric(string code, int value, int level, int objectId);
}

internal sealed class TOLVMetricsAndroid : TOLVMetrics
{
    public override void AddMetric(string code, int value, int level, int objectId) =>
        JavaBridge.Current.CallStatic("ru.vantel.tolvservice.TOLVMetrics", "addMetric", code, value, level, objectId);
}
