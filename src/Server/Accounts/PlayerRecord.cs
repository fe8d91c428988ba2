using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>What the data file keeps of a player.</summary>
internal static class PlayerRecord
{
    /// <summary>None when the bytes are damaged: half a player must never count as a whole one.</summary>
    public static Amf? Read(byte[] bytes)
    {
        var record = new Amf();
        return record.Decode(bytes, bytes.Length) == bytes.Length && record.IsArray() ? record : null;
    }
}
