namespace Kesh.Client.Ui.Screens;

/// <summary>
/// Names the screen that a window class is made for. This is information for developers and tools; the scene's list
/// decides which window opens.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class UiScreenAttribute(ScreenType type) : Attribute
{
    public ScreenType Type => type;
}
