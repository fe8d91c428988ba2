namespace Kesh.Server.Accounts;

/// <summary>
/// Keeps other servers from a data file while this one works on it, and tells them where it is. It ends with the process,
/// however that ends.
/// </summary>
internal sealed class DataLock : IDisposable
{
    private readonly FileStream _lock;
    private readonly string _addressFile;

    /// <exception cref="DataInUseException">Another server has the file.</exception>
    public DataLock(string dataFile)
    {
        DataFile.MakeRoom(dataFile);
        _addressFile = dataFile + ".address";
        try
        {
            _lock = new FileStream(dataFile + ".lock", FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException error) when (error is not (DirectoryNotFoundException or PathTooLongException))
        {
            throw new DataInUseException(dataFile, ReadAddress(), error);
        }

        File.Delete(_addressFile);
    }

    public void Tell(string authUrl)
    {
        // Others never read half of it.
        File.WriteAllText(_addressFile + ".new", authUrl);
        File.Move(_addressFile + ".new", _addressFile, overwrite: true);
    }

    /// <summary>From now on other games wait for the end of this server instead of joining it.</summary>
    public void Withdraw() => File.Delete(_addressFile);

    public void Dispose()
    {
        Withdraw();
        _lock.Dispose();
    }

    private string? ReadAddress()
    {
        try
        {
            return File.ReadAllText(_addressFile);
        }
        catch (IOException)
        {
            // The other one has just begun or ends.
            return null;
        }
    }
}
