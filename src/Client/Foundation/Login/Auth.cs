using Kesh.Content.Facts;

namespace Kesh.Client.Foundation.Login;

/// <summary>Where the game logs in, as whom, and the addresses that it gets from there.</summary>
public sealed class Auth(GameOptions options, DB facts)
{
    private string? _logsUploadUrl;

    /// <summary>Opens the player's account: it never gets into a log.</summary>
    public string OpenUdid { get; set; } = "";

    public string Country { get; set; } = "";

    /// <summary>Stands before the address of every content file.</summary>
    public string ContentUrl { get; set; } = "";

    /// <summary>Where the last login wants logs to go, or else the build's own address.</summary>
    public string? LogsUploadUrl
    {
        get => string.IsNullOrEmpty(_logsUploadUrl) ? facts.GetFirst<BuildSettings>().Flavour?.LogsUploadUrl : _logsUploadUrl;
        set => _logsUploadUrl = value;
    }

    /// <summary>The login's address; ends when its server stands.</summary>
    public Task<string> FindAuthUrl() => options.FindAuthUrl();
}
