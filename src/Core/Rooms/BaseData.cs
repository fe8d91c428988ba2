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
/// Base class of the records that clients exchange in a room. A record must read the fields in the order in which it
/// writes them, and replace all of its values.
/// </summary>
public abstract class BaseData : INetworkSerializable
{
    private static readonly JsonSerializerOptions Indented = new()
    {
        WriteIndented = true,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,

        // Another client can have sent NaN, which JSON doesn't allow by default.
        NumberHandling = JsonNumberHandling.AllowNamedFloatingPointLiterals,
    };

    public abstract void Serialize(NetworkWriter writer);

    public abstract void Deserialize(NetworkReader reader);

    public override string ToString() => JsonSerializer.Serialize(this, GetType(), Indented);
}
