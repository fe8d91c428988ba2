namespace Kesh.Core.Events;

/// <summary>An event with its payload, if it has one.</summary>
public abstract class BaseEvent
{
    public virtual string GetTypeName() => "";
}

public abstract class BaseEvent<TEvent>(TEvent type) : BaseEvent
    where TEvent : struct, Enum
{
    public TEvent Type => type;

    /// <summary>Returns the payload. The event must have been raised with exactly this type.</summary>
    public virtual T Get<T>() => this is IPayload<T> payload ? payload.Data : throw WrongPayload(typeof(T));

    /// <summary>Returns the second payload.</summary>
    public T2 Get<T1, T2>() => this is IPayload<T1, T2> payload ? payload.Data2 : throw WrongPayload(typeof(T2));

    public override string ToString() => $"{typeof(TEvent).Name}.{type}";

    public override string GetTypeName() => typeof(TEvent).Name;

    protected InvalidCastException WrongPayload(Type asked) =>
        new($"{this} was read as {asked.Name}, but was raised as {GetType()}");
}

/// <summary>
/// An event that can come from another client through the room. Its payload is then stored as an object and can be read
/// as any type that fits.
/// </summary>
public abstract class RoomEvent<TEvent>(TEvent type) : BaseEvent<TEvent>(type)
    where TEvent : struct, Enum
{
    public override T Get<T>()
    {
        if (this is not IPayload<object> untyped)
        {
            return base.Get<T>();
        }

        return untyped.Data switch
        {
            T data => data,
            null when default(T) is null => default!,
            _ => throw WrongPayload(typeof(T)),
        };
    }
}

internal interface IPayload<T>
{
    T Data { get; }
}

internal interface IPayload<T1, T2>
{
    T2 Data2 { get; }
}
