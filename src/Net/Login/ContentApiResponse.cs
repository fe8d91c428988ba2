namespace Kesh.Net.Login;

/// <summary>
/// The same part of the login answer as <see cref="Content"/>, but with every value as it was sent. The members have
/// the names of the JSON keys.
/// </summary>
public sealed class ContentApiResponse
{
    public string? build_ts { get; set; }

    public string? server_url { get; set; }

    public string? content_url { get; set; }

    public string? config_url { get; set; }
}
