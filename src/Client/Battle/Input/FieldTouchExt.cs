using Kesh.Engine.Input;
using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.Input;

/// <summary>Finds touches of the battlefield.</summary>
public static class FieldTouchExt
{
    /// <summary>
    /// Returns this frame's touch, or null if there is none. A touch that begins on a button or a window is left out in
    /// its first frame, but its later movements and its end are returned.
    /// </summary>
    public static Touch? GetFieldTouch(this Stage stage) =>
        stage.Pointers.Touch is { } touch && (touch.Phase != TouchPhase.Began || stage.Pointers.Top(touch.Position) == null) ? touch : null;
}
