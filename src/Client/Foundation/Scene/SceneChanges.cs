using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Foundation.Scene;

/// <summary>
/// Changes scenes one after the other, each only when all work that asked for a delay before it is over. A scene comes
/// at the start of a frame, when nobody is in the middle of the old one.
/// </summary>
public sealed class SceneChanges(SceneManager scenes, Stage stage)
{
    private Task _whenAbleToChangeScene = Task.CompletedTask;
    private CancellationTokenSource _restarted = new();

    /// <summary>Changes wait for this work. It must always end: after a failed one no scene comes any more.</summary>
    public void Delay(Task work) => Append(_ => work);

    /// <param name="prepare">Called when it is the scene's turn. The old one stays until its task ends.</param>
    public Task Load(string scene, Func<Task> prepare) => Append(async stop =>
    {
        await prepare();
        stop.ThrowIfCancellationRequested();
        await scenes.LoadNextFrame(scene, stop);
    });

    /// <summary>Forgets all changes that were asked for: this one comes next, after the preparation.</summary>
    public void Restart(string scene, Action prepare)
    {
        _restarted.Cancel();
        _restarted = new CancellationTokenSource();
        _whenAbleToChangeScene = Task.CompletedTask;
        var stop = _restarted.Token;
        stage.Loop.Main.Post(() =>
        {
            if (!stop.IsCancellationRequested)
            {
                prepare();
                scenes.Load(scene);
            }
        });
    }

    private Task Append(Func<CancellationToken, Task> step)
    {
        _whenAbleToChangeScene = After(_whenAbleToChangeScene, step, _restarted.Token);
        _whenAbleToChangeScene.Forget("#app# Changing scenes");
        return _whenAbleToChangeScene;

        static async Task After(Task before, Func<CancellationToken, Task> step, CancellationToken stop)
        {
            await before;
            stop.ThrowIfCancellationRequested();
            await step(stop);
        }
    }
}
