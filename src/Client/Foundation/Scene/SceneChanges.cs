using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Foundation.Scene;

/// <summary>
/// Changes scenes one after the other. Pass work that still needs the current scene to <see cref="Delay"/>, so that
/// later changes wait for it. Only <see cref="Restart"/> doesn't wait.
/// </summary>
public sealed class SceneChanges(SceneManager scenes, Stage stage)
{
    private Task _whenAbleToChangeScene = Task.CompletedTask;
    private CancellationTokenSource _restarted = new();

    /// <summary>
    /// Makes later scene changes wait for this work. The work must always end without an error; otherwise no scene is
    /// loaded any more until <see cref="Restart"/> is called.
    /// </summary>
    public void Delay(Task work) => Append(_ => work);

    /// <param name="prepare">
    /// Called when it is this scene's turn. The old scene stays until the returned task ends.
    /// </param>
    public Task Load(string scene, Func<Task> prepare) => Append(async stop =>
    {
        await prepare();
        stop.ThrowIfCancellationRequested();
        await scenes.LoadNextFrame(scene, stop);
    });

    /// <summary>Cancels all scene changes that are waiting, and loads this scene next.</summary>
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
