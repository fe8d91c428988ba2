namespace Kesh.Server;

/// <summary>A second game on one data folder: two servers would overwrite each other's players.</summary>
public sealed class DataInUseException(string dataFile, Exception cause)
    : IOException($"Another game that is running uses {dataFile}", cause);
