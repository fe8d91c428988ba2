using Kesh.Runtime;

namespace Kesh.Client.Ui.Screens;

/// <summary>How all code opens, closes and asks for screens.</summary>
public static class ScreenTypeExt
{
    /// <param name="type">The screen.</param>
    /// <param name="context">Handed to the screen's windows.</param>
    /// <param name="unique">Leaves a screen that is open already as it is.</param>
    public static void Open(this ScreenType type, object? context = null, bool unique = false) =>
        UIController.OpenScreen(type, context, unique);

    public static void Close(this ScreenType type) => UIController.CloseScreen(type);

    /// <summary>Whether the scene has windows for it.</summary>
    public static bool Exists(this ScreenType type) => UIController.HasScreen(type);

    public static bool IsOpened(this ScreenType type) => UIController.GetScreenInfo(type) is { IsOpened: true };

    public static bool IsTop(this ScreenType type) => UIController.LastActivatedScreen?.Screen == type;

    /// <summary>Calls back with the window when it is open; never, if it is unique and was open before.</summary>
    public static void OpenWithCallback<T>(this ScreenType type, Action<T?> callback, bool unique = false, object? context = null)
        where T : Window
    {
        if (!unique || !type.IsOpened())
        {
            CallWith(UIController.OpenScreenWithType<T>(type, context), callback).Forget($"#ui# {type}");
        }
    }

    /// <summary>Calls back once after the window has closed, in place of anything that it wanted to do then itself.</summary>
    public static void OpenWithOnCloseCallback<T>(
        this ScreenType type, Action<T> callback, bool unique = false, object? context = null)
        where T : Window => type.OpenWithCallback<T>(
            window =>
            {
                if (window is { IsOpened: true })
                {
                    window.OnAfterClose = () => callback(window);
                }
                else if (window != null)
                {
                    // It closed itself while it opened.
                    callback(window);
                }
            },
            unique,
            context);

    private static async Task CallWith<T>(Task<T?> opening, Action<T?> callback)
        where T : Window => callback(await opening);
}
