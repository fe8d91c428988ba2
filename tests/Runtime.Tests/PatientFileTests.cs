/*
 * Checks that PatientFile's changes to files and folders succeed although a file is open elsewhere
 * at first. `WhileOpen` holds the file, runs one change and lets go as soon as an exception is
 * raised, so a refused change passes only if PatientFile catches the refusal and tries again.
 */
using System.Runtime.ExceptionServices;

namespace Kesh.Runtime.Tests;

public sealed class PatientFileTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    /// <summary>Only Windows refuses these changes, so the test shows the retries only there.</summary>
    [Fact]
    public void Files_can_be_changed_although_another_program_has_just_opened_them()
    {
        var (folder, moved) = (Path.Combine(_folder, "folder"), Path.Combine(_folder, "moved"));
        var (file, newer) = (Path.Combine(folder, "file"), Path.Combine(_folder, "newer"));
        Directory.CreateDirectory(folder);
        File.WriteAllText(file, "old");
        WhileOpen(file, () => PatientFile.Write(file, "longer"u8.ToArray()));
        Assert.Equal("longer", File.ReadAllText(file));
        WhileOpen(file, () => PatientFile.Open(file, FileMode.Create, FileAccess.Write, FileShare.Read).Dispose());
        Assert.Empty(File.ReadAllText(file));

        File.WriteAllText(newer, "new");
        // Here the source of the move is held open, and in the next move it is the target.
        WhileOpen(newer, () => PatientFile.Move(newer, file));
        File.WriteAllText(newer, "newest");
        WhileOpen(file, () => PatientFile.Move(newer, file));
        Assert.Equal("newest", File.ReadAllText(file));

        WhileOpen(file, () => PatientFile.MoveFolder(folder, moved));
        file = Path.Combine(moved, "file");
        WhileOpen(file, () => PatientFile.Delete(file));
        File.WriteAllText(file, "");
        WhileOpen(file, () => PatientFile.DeleteFolder(moved));
        Assert.Empty(Directory.GetFileSystemEntries(_folder));
    }

    /// <summary>Keeps the file open until a change of it is refused.</summary>
    private static void WhileOpen(string file, Action change)
    {
        using var other = new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.Read);
        // This event is raised before a catch block runs, so the file is already closed when
        // PatientFile handles the refusal. It is raised for exceptions on other threads, too, and
        // for repeated ones; disposing the stream again does nothing. Without a refusal, the using
        // closes the file.
        AppDomain.CurrentDomain.FirstChanceException += LetGo;
        change();
        AppDomain.CurrentDomain.FirstChanceException -= LetGo;

        void LetGo(object? sender, FirstChanceExceptionEventArgs refusal) => other.Dispose();
    }
}
