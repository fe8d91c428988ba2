namespace Kesh.Client.Ui.Screens;

/// <summary>Says which screen a window class is for. Authors and tools read it; the scene's list decides what opens.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class UiScreenAttribute(ScreenType type) : Attribute
{
    public ScreenType Type => type;
}
