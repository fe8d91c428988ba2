/*
 * Checks on a real stage and scene manager, with frames stepped by hand, that a scene load waits
 * for its pictures task and that a restart replaces a load that is still waiting.
 */
using Kesh.Client.Foundation.Scene;
using Kesh.Engine.Scenes;

namespace Kesh.Client.Tests.Foundation;

public sealed class SceneChangesTests : SceneTest
{
    [Fact]
    public void The_old_scene_stays_until_the_next_ones_pictures_are_loaded_unless_the_game_restarts()
    {
        var loaded = new List<string>();
        Scenes.Loaded += loaded.Add;
        foreach (var name in (string[])["Loader", "Base", "Fight"])
        {
            Scenes.Register(new Template(name, static _ => { }));
        }

        var changes = new SceneChanges(Scenes, Stage);
        var pictures = new TaskCompletionSource();
        changes.Load("Base", () => pictures.Task);
        Step();
        // The frames have run, but the pictures task is still open, so nothing may load yet.
        Assert.Empty(loaded);
        pictures.SetResult();
        Step();
        Assert.Equal(["Base"], loaded);

        var late = new TaskCompletionSource();
        changes.Load("Fight", () => late.Task);
        changes.Restart("Loader", static () => { });
        Step();
        // These pictures arrive after the restart was asked for, so Fight must not follow.
        late.SetResult();
        Step();
        Assert.Equal(["Base", "Loader"], loaded);
    }

    private void Step()
    {
        for (var i = 0; i < 3; i++)
        {
            Loop.Step(0.01);
        }
    }
}
