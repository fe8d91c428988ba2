using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>Reads players' records from the data file.</summary>
internal static class PlayerRecord
{
    /// <summary>
    /// Decodes a player's record. Returns null if the bytes can't be read completely, because an incomplete record must
    /// never be used.
    /// </summary>
    public static Amf? Read(byte[] bytes)
    {
        var record = new Amf();
        return record.Decode(bytes, bytes.Length) == bytes.Length && record.IsArray() ? record : null;
    }
}
