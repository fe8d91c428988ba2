using Kesh.Runtime;

namespace Kesh.Client.Ui.Screens;

/// <summary>Opens, closes and finds screens by their type.</summary>
public static class ScreenTypeExt
{
    /// <summary>Bubbles that explain something in the window below. The next click closes them.</summary>
    public static readonly ScreenType[] Bubbles = [ScreenType.InfoBubble, ScreenType.PercentageInfoBubble];

    /// <summary>Banners that announce something above a battle. They have no buttons and close by themselves.</summary>
    public static readonly ScreenType[] Banners = [ScreenType.RoundPopup, ScreenType.BonusCards, ScreenType.YourTurn];

    /// <param name="context">Context for the screen's windows.</param>
    /// <param name="unique">Whether to do nothing if the screen is already open.</param>
    public static void Open(this ScreenType type, object? context = null, bool unique = false) =>
        UIController.OpenScreen(type, context, unique);

    public static void Close(this ScreenType type) => UIController.CloseScreen(type);

    /// <summary>Whether the scene has windows for the screen.</summary>
    public static bool Exists(this ScreenType type) => UIController.HasScreen(type);

    public static bool IsOpened(this ScreenType type) => UIController.GetScreenInfo(type) is { IsOpened: true };

    public static bool IsTop(this ScreenType type) => UIController.LastActivatedScreen?.Screen == type;

    /// <summary>
    /// Opens a screen and then calls back with its window. Does nothing if <paramref name="unique"/> is true and the
    /// screen is already open.
    /// </summary>
    public static void OpenWithCallback<T>(this ScreenType type, Action<T?> callback, bool unique = false, object? context = null)
        where T : Window
    {
        if (!unique || !type.IsOpened())
        {
            CallWith(UIController.OpenScreenWithType<T>(type, context), callback).Forget($"#ui# {type}");
        }
    }

    /// <summary>
    /// Opens a screen and sets its window's <see cref="Window.OnAfterClose"/> to the callback. If the window has
    /// already closed again, calls back at once.
    /// </summary>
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
                    // The window closed itself while it was opening, so call back at once.
                    callback(window);
                }
            },
            unique,
            context);

    private static async Task CallWith<T>(Task<T?> opening, Action<T?> callback)
        where T : Window => callback(await opening);
}
