namespace Kesh.Server;

/// <summary>A second game on one data folder: two servers would overwrite each other's players.</summary>
public sealed class DataInUseException(string dataFile, string? authUrl, Exception cause)
    : IOException($"Another game that is running uses {dataFile}", cause)
{
    /// <summary>Where the other game's server lets this one in too; null while it starts or ends.</summary>
    public string? AuthUrl => authUrl;
}
