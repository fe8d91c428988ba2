using Kesh.Content.Facts;

namespace Kesh.Client.Foundation.Login;

/// <summary>The data for the login, and the addresses that the login returns.</summary>
public sealed class Auth(GameOptions options, DB facts)
{
    private string? _logsUploadUrl;

    /// <summary>The device's secret id, which gives access to the player's account. It must never be logged.</summary>
    public string OpenUdid { get; set; } = "";

    public string Country { get; set; } = "";

    /// <summary>The first part of the address of every content file.</summary>
    public string ContentUrl { get; set; } = "";

    /// <summary>
    /// First part of the address for uploading logs. Comes from the latest login or, if that had none, from the build's
    /// settings.
    /// </summary>
    public string? LogsUploadUrl
    {
        get => string.IsNullOrEmpty(_logsUploadUrl) ? facts.GetFirst<BuildSettings>().Flavour?.LogsUploadUrl : _logsUploadUrl;
        set => _logsUploadUrl = value;
    }

    /// <summary>Returns the address for the login. If the game's own server is still starting, waits for it.</summary>
    public Task<string> FindAuthUrl() => options.FindAuthUrl();
}
