using System.Numerics;
using Kesh.Engine.Demos;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Engine.Tests.Ui;

/// <summary>Sets up a stage with a canvas, and a scripted hand that touches it.</summary>
public abstract class UiFixture : IDisposable
{
    protected UiFixture()
    {
        Loop = new FrameLoop();
        Stage = new Stage(Loop, 750, 1334);
        Hand = new ScriptedHand(Stage);
        Canvas = UiRect.Create("canvas", Stage.Root).Node.Add(new Canvas()).Node;
    }

    protected FrameLoop Loop { get; }

    protected Stage Stage { get; }

    protected ScriptedHand Hand { get; }

    protected Node Canvas { get; }

    public void Dispose()
    {
        Stage.Dispose();
        Loop.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// Creates a plain picture whose bottom left corner is at the given place in its parent, in pixels.
    /// </summary>
    protected static Node Picture(Node parent, string name, float x, float y, float width = 100, float height = 100)
    {
        var rect = UiRect.Create(name, parent).Place(At.BottomLeft, new Vector2(width, height), new Vector2(x, y));
        rect.Node.Add(new Image());
        return rect.Node;
    }

    protected void Run(Task steps)
    {
        for (var i = 0; i < 10_000 && !steps.IsCompleted; i++)
        {
            Loop.Step(1.0 / 60.0);
        }

        Assert.True(steps.IsCompleted, "The steps never end.");
        steps.GetAwaiter().GetResult();
    }
}
