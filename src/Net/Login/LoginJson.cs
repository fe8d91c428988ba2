using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

/// <summary>
/// JSON readers for the login answer. They are generated at compile time, because the first screen waits for the login
/// and readers that are built at run time would take longer.
/// </summary>
[JsonSourceGenerationOptions(DefaultIgnoreCondition = JsonIgnoreCondition.WhenWritingNull)]
[JsonSerializable(typeof(Session))]
internal sealed partial class LoginJson : JsonSerializerContext;
