namespace Kesh.Client.Platform.Tolv;

/// <summary>
/// Holds the only instance of a service. It is created on first use, and again if the phone has been replaced.
/// </summary>
internal sealed class ServiceInstance<T>(Func<T> make)
    where T : class
{
    private readonly Lock _gate = new();
    private IJavaBridge? _madeFor;
    private T? _instance;

    public T Get()
    {
        lock (_gate)
        {
            if (_instance == null || _madeFor != JavaBridge.Current)
            {
                (_instance, _madeFor) = (make(), JavaBridge.Current);
            }

            return _instance;
        }
    }
}
