namespace Kesh.Server;

/// <summary>
/// Thrown if another running game uses the same file with the players' data. Two servers would overwrite each other's
/// changes.
/// </summary>
public sealed class DataInUseException(string dataFile, string? authUrl, Exception cause)
    : IOException($"Another game that is running uses {dataFile}", cause)
{
    /// <summary>
    /// Address at which the other game's server also accepts this game; null while that server starts or ends.
    /// </summary>
    public string? AuthUrl => authUrl;
}
