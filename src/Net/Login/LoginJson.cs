using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

/// <summary>
/// JSON readers that are generated at compile time, because the first screen has to wait for the login.
/// </summary>
[JsonSourceGenerationOptions(DefaultIgnoreCondition = JsonIgnoreCondition.WhenWritingNull)]
[JsonSerializable(typeof(Session))]
internal sealed partial class LoginJson : JsonSerializerContext;
