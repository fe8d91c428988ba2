using Kesh.Engine.Art;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Desktop.Notices;

/// <summary>
/// Shows the game's notices as notifications of the player's system. Everything happens on other threads, so that no
/// frame waits for a system that is slow or doesn't answer.
/// </summary>
/// <param name="pictures">Folder of the pictures.</param>
/// <param name="create">
/// Called before the first notice, so that games without one load no libraries for it. Returns null if the system has
/// no notifications that the game can use.
/// </param>
internal sealed class SystemNotices(string pictures, Func<INoticeSystem?> create) : IDisposable
{
    /// <summary>Maximum time for which the end of the game waits until its notices have gone.</summary>
    private static readonly TimeSpan Farewell = TimeSpan.FromSeconds(1);

    private INoticeSystem? _system;
    private Task<bool>? _latest;

    /// <param name="clicked">Called on any thread when the player clicks on a notice.</param>
    /// <returns>Null on macOS, which takes notifications only from signed programs.</returns>
    public static INoticeSystem? FindSystem(Action clicked) =>
        OperatingSystem.IsWindows() ? new TrayNotices(clicked)
        : OperatingSystem.IsLinux() ? new BusNotices(clicked, TimeProvider.System)
        : null;

    /// <summary>Returns whether the system shows the notice.</summary>
    public Task<bool> Show(SystemNotice notice) => _latest = After(_latest, async () =>
    {
        _system ??= create();
        if (_system == null)
        {
            return false;
        }

        using var picture = ArtImage.Draw(pictures, notice.Picture, _system.PictureSide);
        await _system.Show(notice, picture).ConfigureAwait(false);
        return true;
    });

    /// <summary>Removes all notices, even those that the system is still about to show.</summary>
    public void Clear() => _latest = _latest == null ? null : After(_latest, async () =>
    {
        await (_system?.Clear() ?? Task.CompletedTask).ConfigureAwait(false);
        return true;
    });

    public void Dispose()
    {
        // A click on them would have no effect any more.
        Clear();
        _latest?.Wait(Farewell);
    }

    private static async Task<bool> After(Task? before, Func<Task<bool>> step)
    {
        await (before ?? Task.CompletedTask).ConfigureAwait(ConfigureAwaitOptions.ForceYielding);
        try
        {
            return await step().ConfigureAwait(false);
        }
        catch (Exception error)
        {
            Log.Info($"#push# The system doesn't take notices: {error.Message}");
            return false;
        }
    }
}
