namespace Kesh.Client.Foundation.Container;

/// <summary>
/// Holds an object that can be replaced while its level exists, such as the content. A constructor that asks for the
/// object itself gets the current one. A constructor that asks for the slot can follow changes.
/// </summary>
public sealed class Slot<T>
    where T : class
{
    public T? Value { get; set; }
}
