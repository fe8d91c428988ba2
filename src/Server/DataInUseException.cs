namespace Kesh.Server;

/// <summary>
/// Thrown if another running server uses the same file with the players' data. Two servers would overwrite each other's
/// changes.
/// </summary>
public sealed class DataInUseException(string dataFile, string? authUrl, Exception cause)
    : IOException($"Another game that is running uses {dataFile}", cause)
{
    /// <summary>Address at which games can log in to the other server; null while that server starts or ends.</summary>
    public string? AuthUrl => authUrl;
}
