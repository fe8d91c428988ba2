using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Foundation;

/// <summary>Base class for tests that need a stage but no window. The tests run the frames themselves.</summary>
public abstract class SceneTest : IDisposable
{
    protected SceneTest()
    {
        Loop = new FrameLoop();
        Stage = new Stage(Loop, 750, 1334);
        Scenes = new SceneManager(Stage);
    }

    protected FrameLoop Loop { get; }

    protected Stage Stage { get; }

    protected SceneManager Scenes { get; }

    public virtual void Dispose()
    {
        Stage.Dispose();
        Loop.Dispose();
    }
}
