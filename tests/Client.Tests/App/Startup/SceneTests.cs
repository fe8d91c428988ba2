/*
 * Tests which scenes load, and in which order, when the app moves on or reloads. The constructor
 * starts the project with a temporary data folder. The tests then raise events, step frames and
 * read the names of the loaded scenes from the captured log, which exists before the start and so
 * includes the first Loader.
 */
using Kesh.Client.App.Startup;
using Kesh.Client.Foundation;
using Kesh.Client.Tests.Foundation;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Testing;

namespace Kesh.Client.Tests.App.Startup;

public sealed class SceneTests : SceneTest
{
    private readonly CapturedLog _log = new();
    private readonly string _folder = Directory.CreateTempSubdirectory().FullName;
    private readonly ProjectInstaller _project;

    public SceneTests()
    {
        // The task from FindAuthUrl never completes, so whatever awaits it stays waiting during
        // the tests.
        _project = new ProjectInstaller(Stage, new GameOptions
        {
            ContentFolder = Path.Combine(System.AppContext.BaseDirectory, "content"), DataFolder = _folder,
            FindAuthUrl = static () => new TaskCompletionSource<string>().Task,
        });
        _project.Start();
    }

    [Fact]
    public void The_next_scene_waits_for_work_that_delays_the_change()
    {
        Assert.True(ScreenType.MainLoadingSplashScreen.IsOpened());
        var work = new TaskCompletionSource();
        Streams.Raise<Task>(UiEvent.DelaySceneChanging, work.Task);
        Streams.Raise(UiEvent.LoadBase);
        Step(5);
        Assert.Equal(["Loader"], Loaded);
        work.SetResult();
        Step(20);
        Assert.Equal(["Loader", "Base"], Loaded);
    }

    [Fact]
    public void A_reload_replaces_the_scenes_that_were_requested_before()
    {
        Streams.Raise(UiEvent.LoadBase);
        Streams.Raise(SyncEvent.ReloadApp);
        Streams.Raise(SyncEvent.ReloadApp);
        Step(20);
        // Three requests lead to a single further Loader, and Base never loads.
        Assert.Equal(["Loader", "Loader"], Loaded);
        Assert.True(ScreenType.MainLoadingSplashScreen.IsOpened());
    }

    public override void Dispose()
    {
        _project.Dispose();
        base.Dispose();
        _log.Dispose();
        // Deleted last, after the project that uses it as its data folder is disposed.
        Directory.Delete(_folder, recursive: true);
    }

    /// <summary>
    /// Splitting "#app# OnSceneLoaded Base, ..." at spaces and commas puts the name, Base, at index
    /// 2.
    /// </summary>
    private IEnumerable<string> Loaded => _log.Lines
        .Where(static line => line.StartsWith("#app# OnSceneLoaded")).Select(static line => line.Split(' ', ',')[2]);

    private void Step(int frames)
    {
        for (; frames > 0; frames--)
        {
            Loop.Step(1.0 / 60.0);
        }
    }
}
