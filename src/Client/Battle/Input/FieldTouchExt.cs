using Kesh.Engine.Input;
using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.Input;

/// <summary>Tells touches of the battlefield from those of what lies over it.</summary>
public static class FieldTouchExt
{
    /// <summary>This frame's touch. One that begins on a button or a popup never reaches the field.</summary>
    public static Touch? GetFieldTouch(this Stage stage) =>
        stage.Pointers.Touch is { } touch && (touch.Phase != TouchPhase.Began || stage.Pointers.Top(touch.Position) == null) ? touch : null;
}
