using Kesh.Runtime;

namespace Kesh.Server.Accounts;

/// <summary>
/// Makes sure that only one server uses a data file, and gives that server's address to any other that tries. The lock
/// ends with the process, even after a crash.
/// </summary>
internal sealed class DataLock : IDisposable
{
    private readonly FileStream _lock;
    private readonly string _addressFile;

    /// <exception cref="DataInUseException">Another server is using the file.</exception>
    public DataLock(string dataFile)
    {
        DataFile.MakeRoom(dataFile);
        _addressFile = dataFile + ".address";
        try
        {
            _lock = PatientFile.Open(dataFile + ".lock", FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException error) when (error is not (DirectoryNotFoundException or PathTooLongException))
        {
            throw new DataInUseException(dataFile, ReadAddress(), error);
        }

        PatientFile.Delete(_addressFile);
    }

    public void Tell(string authUrl)
    {
        // Other processes must never read half an address.
        File.WriteAllText(_addressFile + ".new", authUrl);
        PatientFile.Move(_addressFile + ".new", _addressFile);
    }

    /// <summary>Removes the address, so that no other game joins this server while it ends.</summary>
    public void Withdraw() => PatientFile.Delete(_addressFile);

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
            // The other server is just starting or ending, so it has no address.
            return null;
        }
    }
}
