using System.Text.Json;
using System.Text.Json.Serialization;

namespace Kesh.Engine.Clips;

/// <summary>Reads a curve from a string in a JSON file.</summary>
internal sealed class CurveConverter : JsonConverter<Curve>
{
    public override Curve Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) => Curve.Parse(reader.GetString() ?? "");

    public override void Write(Utf8JsonWriter writer, Curve value, JsonSerializerOptions options) => throw new NotSupportedException();
}
