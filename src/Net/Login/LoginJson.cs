using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

/// <summary>
/// Converts the login answer from and to JSON. The code is generated at compile time, because generating it at run time
/// would delay the game's start.
/// </summary>
[JsonSourceGenerationOptions(DefaultIgnoreCondition = JsonIgnoreCondition.WhenWritingNull)]
[JsonSerializable(typeof(Session))]
internal sealed partial class LoginJson : JsonSerializerContext;
