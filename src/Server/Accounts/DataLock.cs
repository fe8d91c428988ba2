namespace Kesh.Server.Accounts;

/// <summary>Keeps other servers from a data file while this one works on it. It ends with the process, however that ends.</summary>
internal sealed class DataLock : IDisposable
{
    private readonly FileStream _file;

    /// <exception cref="DataInUseException">Another server has the file.</exception>
    public DataLock(string dataFile)
    {
        try
        {
            _file = new FileStream(dataFile + ".lock", FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException error) when (error is not (DirectoryNotFoundException or PathTooLongException))
        {
            throw new DataInUseException(dataFile, error);
        }
    }

    public void Dispose() => _file.Dispose();
}
