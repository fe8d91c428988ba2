namespace Kesh.Client.Foundation.Container;

/// <summary>
/// Holds an object that is replaced while its level lives on, such as the content. Ask for the object itself to get the
/// current one, or for the slot to follow changes.
/// </summary>
public sealed class Slot<T>
    where T : class
{
    public T? Value { get; set; }
}
