namespace Kesh.Client.Platform.Tolv;

/// <summary>The one instance of a service, made when it is first asked for.</summary>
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
