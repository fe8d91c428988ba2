using System.Text.Json.Serialization;

namespace Kesh.Client.User;

/// <summary>Reads and writes the preferences with generated code, which saves time when the game starts.</summary>
[JsonSerializable(typeof(PrefsData))]
internal sealed partial class PrefsJson : JsonSerializerContext;
