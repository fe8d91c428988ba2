namespace Kesh.Runtime;

/// <summary>Makes sure that caches leave some space on the disk for the player's own files.</summary>
public static class DiskRoom
{
    private const long LeftToPlayers = 64 * 1024 * 1024;

    /// <param name="folder">The folder into which a cache file is about to be written.</param>
    /// <exception cref="IOException">The disk is nearly full.</exception>
    public static void Leave(string folder)
    {
        try
        {
            if (new DriveInfo(Path.GetFullPath(folder)).AvailableFreeSpace < LeftToPlayers)
            {
                throw new IOException("The disk is nearly full");
            }
        }
        catch (ArgumentException)
        {
            // Write the file anyway, because the free space of a network folder isn't known.
        }
    }
}
