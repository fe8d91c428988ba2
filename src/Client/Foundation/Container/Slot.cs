namespace Kesh.Client.Foundation.Container;

/// <summary>
/// Holds what changes while its level lives on, such as the content. Whoever asks for the value itself gets the one of
/// now; whoever must follow changes asks for the slot.
/// </summary>
public sealed class Slot<T>
    where T : class
{
    public T? Value { get; set; }
}
