namespace Kesh.Runtime;

/// <summary>What the game only keeps to be faster must not take the last of the disk from what belongs to the player.</summary>
public static class DiskRoom
{
    private const long LeftToPlayers = 64 * 1024 * 1024;

    /// <param name="folder">Where such a file is about to be written.</param>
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
            // A folder in the network: its disk can't be asked.
        }
    }
}
