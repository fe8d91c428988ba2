using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Kesh.Core.Rooms;

public interface INetworkSerializable
{
    void Serialize(NetworkWriter writer);

    void Deserialize(NetworkReader reader);
}

/// <summary>
/// Base of the records that the clients of a battle exchange. A record reads exactly the fields that it writes, in
/// the same order, and overwrites all of its fields doing so.
/// </summary>
public abstract class BaseData : INetworkSerializable
{
    private static readonly JsonSerializerOptions Indented = new()
    {
        WriteIndented = true,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,

        // Another client may have sent any number.
        NumberHandling = JsonNumberHandling.AllowNamedFloatingPointLiterals,
    };

    public abstract void Serialize(NetworkWriter writer);

    public abstract void Deserialize(NetworkReader reader);

    public override string ToString() => JsonSerializer.Serialize(this, GetType(), Indented);
}
