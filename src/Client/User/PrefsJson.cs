using System.Text.Json.Serialization;

namespace Kesh.Client.User;

/// <summary>Readers made at compile time: the preferences are on the way to the first screen.</summary>
[JsonSerializable(typeof(PrefsData))]
internal sealed partial class PrefsJson : JsonSerializerContext;
