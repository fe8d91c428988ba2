using Kesh.Core.Amf3;
using Kesh.Runtime;

namespace Kesh.Content.Records;

/// <summary>
/// Base of every configuration record, nested ones included. Classes are declared as partial, with their fields only;
/// the generator writes the constructor and the reader.
/// </summary>
public abstract class ContentEntity
{
    public int Id;
    public string Title = "";

    /// <summary>The store that made the record. References are looked up in it when they are asked for.</summary>
    [NotRead]
    public Storage Storage = null!;

    public override string ToString() => $"{GetType().Name} {Id} ({Title})";

    /// <summary>Reads every field anew; the object stays the same.</summary>
    public virtual void UpdateData(Storage storage, Amf data)
    {
    }

    protected T? GetFrom<T>(Dictionary<int, T>? dictionary, int id, string name)
        where T : ContentEntity
    {
        if (id <= 0)
        {
            return null;
        }

        if (dictionary != null && dictionary.TryGetValue(id, out var record))
        {
            return record;
        }

        Log.Error($"Can't GetFrom {name} with id {id} from {GetType().Name}[{Id}]");
        return null;
    }
}

/// <summary>An element of a list that is nothing but a union.</summary>
public abstract class ChoiceItem
{
    [NotRead]
    public Storage Storage = null!;

    public virtual void UpdateData(Storage storage, Amf data)
    {
    }
}
