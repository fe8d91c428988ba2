using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Input;
using Point = System.Numerics.Vector2;

namespace Kesh.Desktop;

/// <summary>
/// Passes mouse and keyboard input on to the stage, in the stage's coordinates. Create it when the window shows the
/// stage, because it ignores all earlier input. Otherwise, an early click could hit a button that the player hasn't
/// seen yet.
/// </summary>
internal sealed class WindowInput
{
    private readonly Stage _stage;
    private readonly MouseEvents _events;
    private readonly KeyPlaces _places;
    private Point _position;
    private bool _isDown;
    private bool _hasFocus = true;

    public WindowInput(GameWindow window, Stage stage)
    {
        Sdl.ForgetInput();
        (_stage, _events, _places) = (stage, new MouseEvents(), new KeyPlaces());
        var mouse = Mouse.GetState();
        _position = new Point(mouse.X, stage.Size.Y - mouse.Y);
        if (IsInside(_position))
        {
            stage.Send(new InputEvent(InputKind.PointerMove, Position: _position));
        }

        window.TextInput += (_, typed) => stage.Send(new InputEvent(InputKind.Text, Key: typed.Character));
        window.KeyDown += (_, key) => stage.Send(new InputEvent(InputKind.KeyDown, Key: (int)_places.Take(key.Key)));
        window.KeyUp += (_, key) => stage.Send(new InputEvent(InputKind.KeyUp, Key: (int)_places.Take(key.Key)));
    }

    public void Read(bool hasFocus)
    {
        _places.Clear();
        if (hasFocus != _hasFocus)
        {
            _hasFocus = hasFocus;
            _stage.Send(new InputEvent(hasFocus ? InputKind.FocusGained : InputKind.FocusLost));
            if (!hasFocus && _isDown)
            {
                _isDown = false;
                _stage.Send(new InputEvent(InputKind.PointerCancel, Position: _position));
            }
        }

        while (_events.TryTake(out var happened))
        {
            if (happened.Kind == InputKind.Wheel)
            {
                Turn(new Point(happened.X, happened.Y));
                continue;
            }

            _position = new Point(happened.X, _stage.Size.Y - happened.Y);

            // Accept a press even if the window doesn't have the focus yet, because some systems report the focus only
            // after the click that gives it. Ignore a release if the press was cancelled or outside the window.
            if (happened.Kind == InputKind.PointerMove || (happened.Kind == InputKind.PointerDown ? !_isDown : _isDown))
            {
                _isDown = happened.Kind == InputKind.PointerMove ? _isDown : happened.Kind == InputKind.PointerDown;
                _stage.Send(new InputEvent(happened.Kind, Position: _position));
            }
        }
    }

    private void Turn(Point steps)
    {
        if (IsInside(_position))
        {
            _stage.Send(new InputEvent(InputKind.Wheel, Position: steps));
        }
    }

    private bool IsInside(Point position) =>
        position is { X: >= 0f, Y: >= 0f } && position.X <= _stage.Size.X && position.Y <= _stage.Size.Y;
}
