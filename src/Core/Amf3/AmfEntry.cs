namespace Kesh.Core.Amf3;

/// <summary>One child met while going through an array. In the dense part the key is null.</summary>
public readonly record struct AmfEntry(string? Key, Amf Value)
{
    /// <summary>Lets a loop name the child alone: <c>foreach (Amf child in array)</c>.</summary>
    public static implicit operator Amf(AmfEntry entry) => entry.Value;
}
