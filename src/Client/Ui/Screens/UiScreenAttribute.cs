namespace Kesh.Client.Ui.Screens;

/// <summary>
/// Tells readers of the code for which screen a window class is made. It has no effect: the scene's list of screens
/// decides which window opens.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class UiScreenAttribute(ScreenType type) : Attribute
{
    public ScreenType Type => type;
}
