using System.Numerics;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Engine.Demos;

/// <summary>Uses a stage like a player, by sending input events frame by frame.</summary>
public sealed class ScriptedHand(Stage stage)
{
    public Stage Stage => stage;

    public Task Wait(double seconds) => stage.Loop.Waits.RealSeconds(seconds);

    public Task NextFrame() => stage.Loop.Waits.NextFrame();

    /// <summary>Returns the centre of a UI element, or the position of any other node, in window pixels.</summary>
    public static Vector2 PlaceOf(Node node)
    {
        var world = node.Rect?.WorldBox.Center ?? node.WorldPosition;
        return Canvas.Of(node)?.WorldToScreen(world) ?? node.Stage?.Camera?.WorldToScreen(world) ?? world;
    }

    public Task Click(Node node) => Click(PlaceOf(node));

    public async Task Click(Vector2 at)
    {
        await Press(at);
        await Release(at);
    }

    public Task Press(Vector2 at, int pointer = 0) => Send(InputKind.PointerDown, at, pointer);

    public Task MoveTo(Vector2 at, int pointer = 0) => Send(InputKind.PointerMove, at, pointer);

    public Task Release(Vector2 at, int pointer = 0) => Send(InputKind.PointerUp, at, pointer);

    /// <summary>
    /// Drags in equal steps. The pointer stops for a moment before the release, unless <paramref name="throws"/> is
    /// true.
    /// </summary>
    public async Task Drag(Vector2 from, Vector2 to, int frames = 10, bool throws = false)
    {
        await Press(from);
        for (var i = 1; i <= frames; i++)
        {
            await MoveTo(Vector2.Lerp(from, to, i / (float)frames));
        }

        if (!throws)
        {
            await Wait(0.5);
        }

        await Release(to);
    }

    public async Task Type(string text)
    {
        foreach (var character in text)
        {
            stage.Send(new InputEvent(InputKind.Text, Key: character));
        }

        await NextFrame();
    }

    /// <summary>Presses and releases a key while others are held.</summary>
    public async Task Strike(Key key, params Key[] held)
    {
        foreach (var other in held)
        {
            stage.Send(new InputEvent(InputKind.KeyDown, Key: (int)other));
        }

        stage.Send(new InputEvent(InputKind.KeyDown, Key: (int)key));
        stage.Send(new InputEvent(InputKind.KeyUp, Key: (int)key));
        foreach (var other in held)
        {
            stage.Send(new InputEvent(InputKind.KeyUp, Key: (int)other));
        }

        await NextFrame();
    }

    public async Task TurnWheel(Vector2 at, float steps)
    {
        await MoveTo(at);
        stage.Send(new InputEvent(InputKind.Wheel, Position: new Vector2(0f, steps)));
        await NextFrame();
    }

    private async Task Send(InputKind kind, Vector2 at, int pointer)
    {
        stage.Send(new InputEvent(kind, pointer, at));
        await NextFrame();
    }
}
