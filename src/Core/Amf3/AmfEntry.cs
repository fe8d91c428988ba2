namespace Kesh.Core.Amf3;

/// <summary>A child of an array during an enumeration. The key is null for elements of the list.</summary>
public readonly record struct AmfEntry(string? Key, Amf Value)
{
    /// <summary>Allows loops over the values alone: <c>foreach (Amf child in array)</c>.</summary>
    public static implicit operator Amf(AmfEntry entry) => entry.Value;
}
