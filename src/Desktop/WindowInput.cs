using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Input;
using Point = System.Numerics.Vector2;

namespace Kesh.Desktop;

/// <summary>Hands what mouse and keyboard do to the stage, in its own coordinates.</summary>
internal sealed class WindowInput
{
    private const float WheelStep = 120f;

    private readonly Stage _stage;
    private MouseState _last;
    private bool _isDown;
    private bool _hasFocus = true;

    public WindowInput(GameWindow window, Stage stage)
    {
        _stage = stage;
        window.TextInput += (_, typed) => stage.Send(new InputEvent(InputKind.Text, Key: typed.Character));
        window.KeyDown += (_, key) => stage.Send(new InputEvent(InputKind.KeyDown, Key: (int)key.Key));
        window.KeyUp += (_, key) => stage.Send(new InputEvent(InputKind.KeyUp, Key: (int)key.Key));
    }

    public void Read(bool hasFocus)
    {
        var mouse = Mouse.GetState();
        var position = new Point(mouse.X, _stage.Size.Y - mouse.Y);
        if (hasFocus != _hasFocus)
        {
            _hasFocus = hasFocus;
            _stage.Send(new InputEvent(hasFocus ? InputKind.FocusGained : InputKind.FocusLost));
            if (!hasFocus && _isDown)
            {
                _isDown = false;
                _stage.Send(new InputEvent(InputKind.PointerCancel, Position: position));
            }
        }

        if (mouse.Position != _last.Position)
        {
            _stage.Send(new InputEvent(InputKind.PointerMove, Position: position));
        }

        // A press that the window didn't see begin, such as the one that gave it the focus elsewhere, is none.
        var pressed = mouse.LeftButton == ButtonState.Pressed;
        if (pressed && !_isDown && _last.LeftButton == ButtonState.Released && hasFocus && IsInside(position))
        {
            _isDown = true;
            _stage.Send(new InputEvent(InputKind.PointerDown, Position: position));
        }
        else if (!pressed && _isDown)
        {
            _isDown = false;
            _stage.Send(new InputEvent(InputKind.PointerUp, Position: position));
        }

        var turned = new Point(
            mouse.HorizontalScrollWheelValue - _last.HorizontalScrollWheelValue, mouse.ScrollWheelValue - _last.ScrollWheelValue);
        if (turned != Point.Zero && IsInside(position))
        {
            _stage.Send(new InputEvent(InputKind.Wheel, Position: turned / WheelStep));
        }

        _last = mouse;
    }

    private bool IsInside(Point position) =>
        position is { X: >= 0f, Y: >= 0f } && position.X <= _stage.Size.X && position.Y <= _stage.Size.Y;
}
