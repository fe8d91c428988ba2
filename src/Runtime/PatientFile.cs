namespace Kesh.Runtime;

/// <summary>
/// Deletes, moves and overwrites files that another program, such as a virus scanner, may hold open for a moment.
/// Windows refuses this meanwhile, so there it is tried again for at least half a second.
/// </summary>
public static class PatientFile
{
    /// <summary>Time between two attempts, in milliseconds.</summary>
    private const int Pause = 10;

    private const int MaxAttempts = 50;

    /// <summary>
    /// Codes with which Windows refuses a change because of another program: the file is open, locked, mapped into
    /// memory or about to disappear, or it is the reason why its folder isn't empty. The first code also stands for
    /// missing rights.
    /// </summary>
    private static readonly int[] Held = [5, 32, 33, 145, 303, 1224];

#pragma warning disable RS0030 // These are the only methods that may change files directly.
    /// <summary>Deletes a file if it exists.</summary>
    public static void Delete(string file) => Do(() => File.Delete(file));

    /// <summary>
    /// Deletes a file without waiting for other programs. Returns false if it couldn't be deleted.
    /// </summary>
    public static bool TryDelete(string file)
    {
        try
        {
            File.Delete(file);
            return true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    /// <summary>Moves a file. It replaces the one that is already there.</summary>
    public static void Move(string file, string target) => Do(() => File.Move(file, target, overwrite: true));

    public static void MoveFolder(string folder, string target) => Do(() => Directory.Move(folder, target));

    /// <summary>Deletes a folder with everything in it.</summary>
    public static void DeleteFolder(string folder) => Do(() => Directory.Delete(folder, recursive: true));
#pragma warning restore RS0030

    /// <summary>Creates a file or overwrites an existing one.</summary>
    public static void Write(string file, byte[] content) => Do(() => File.WriteAllBytes(file, content));

    /// <summary>Opens a file in a way that other programs can prevent.</summary>
    public static FileStream Open(string file, FileMode mode, FileAccess access, FileShare share) => Do(() => new FileStream(file, mode, access, share));

    private static void Do(Action change) => Do(() =>
    {
        change();
        return true;
    });

    private static T Do<T>(Func<T> change)
    {
        for (var attempt = 1; ; attempt++)
        {
            try
            {
                return change();
            }
            catch (Exception error) when (attempt < MaxAttempts && IsHeld(error))
            {
                // Blocking is acceptable here, because the caller has to wait for the disk anyway.
#pragma warning disable RS0030
                Thread.Sleep(Pause);
#pragma warning restore RS0030
            }
        }
    }

    /// <summary>Whether the change may succeed later.</summary>
    private static bool IsHeld(Exception error) =>
        OperatingSystem.IsWindows() && error is IOException or UnauthorizedAccessException && Held.Contains(error.HResult & 0xFFFF);
}
