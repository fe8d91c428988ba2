using Kesh.Runtime;

namespace Kesh.Core.Rooms;

/// <summary>
/// Creates the records for received messages. <see cref="Reset"/> makes all of them available for reuse, so call it
/// only when no code uses them any more.
/// </summary>
public static class DataFactory
{
    private static readonly Dictionary<Type, Stack<BaseData>> Free = [];
    private static readonly HashSet<BaseData> Used = new(ReferenceEqualityComparer.Instance);

    public static T Create<T>()
        where T : BaseData, new() => (T)Create(typeof(T));

    public static BaseData Create(Type type)
    {
        var free = FreeOf(type);
        var record = free.Count > 0 ? free.Pop() : (BaseData)Activator.CreateInstance(type)!;
        Used.Add(record);
        return record;
    }

    public static void Release<T>(T record)
        where T : BaseData
    {
        if (Used.Remove(record))
        {
            FreeOf(record.GetType()).Push(record);
        }
    }

    public static void Reset()
    {
        foreach (var record in Used)
        {
            FreeOf(record.GetType()).Push(record);
        }

        Used.Clear();
    }

    /// <summary>Reads a received record. If the bytes are invalid, this is logged and the result is null.</summary>
    public static BaseData? Read(Type type, NetworkReader reader, byte[] bytes)
    {
        var record = Create(type);
        try
        {
            reader.Replace(bytes);
            record.Deserialize(reader);
            return record;
        }
        catch (Exception error)
        {
            Release(record);
            Log.Error($"#{NetworkUtils.Tag}# A broken {type.Name} was dropped: {error.Message}");
            return null;
        }
    }

    private static Stack<BaseData> FreeOf(Type type)
    {
        if (!Free.TryGetValue(type, out var free))
        {
            Free[type] = free = new Stack<BaseData>();
        }

        return free;
    }
}
