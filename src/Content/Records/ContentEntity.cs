using Kesh.Core.Amf3;
using Kesh.Runtime;

namespace Kesh.Content.Records;

/// <summary>
/// Base class of records, including nested ones. Their classes are partial: they declare the fields, and the generator
/// adds the constructor and the reader.
/// </summary>
public abstract class ContentEntity
{
    public int Id;
    public string Title = "";

    /// <summary>The store in which references to other records are looked up.</summary>
    [NotRead]
    public Storage Storage = null!;

    public override string ToString() => $"{GetType().Name} {Id} ({Title})";

    /// <summary>Reads the fields from the data. If called again, it updates the same object.</summary>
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

/// <summary>Base class for list elements that consist only of a union (see <see cref="UnionAttribute"/>).</summary>
public abstract class ChoiceItem
{
    [NotRead]
    public Storage Storage = null!;

    public virtual void UpdateData(Storage storage, Amf data)
    {
    }
}
