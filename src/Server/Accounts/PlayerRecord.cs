using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>Reads players' records from the data file.</summary>
internal static class PlayerRecord
{
    /// <summary>Returns null if the bytes are damaged, because half a player must never count as a whole one.</summary>
    public static Amf? Read(byte[] bytes)
    {
        var record = new Amf();
        return record.Decode(bytes, bytes.Length) == bytes.Length && record.IsArray() ? record : null;
    }
}
