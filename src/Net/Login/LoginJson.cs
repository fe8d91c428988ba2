using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

/// <summary>Readers made at compile time: the login is on the way to the first screen.</summary>
[JsonSourceGenerationOptions(DefaultIgnoreCondition = JsonIgnoreCondition.WhenWritingNull)]
[JsonSerializable(typeof(Session))]
internal sealed partial class LoginJson : JsonSerializerContext;
