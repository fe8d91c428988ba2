using Kesh.Engine.Input;
using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.Input;

/// <summary>Separates touches of the battlefield from those of buttons and windows above it.</summary>
public static class FieldTouchExt
{
    /// <summary>
    /// Returns this frame's touch; null if there is none, or if it begins on a button or a window. When such a touch
    /// moves or ends later, it is returned.
    /// </summary>
    public static Touch? GetFieldTouch(this Stage stage) =>
        stage.Pointers.Touch is { } touch && (touch.Phase != TouchPhase.Began || stage.Pointers.Top(touch.Position) == null) ? touch : null;
}
