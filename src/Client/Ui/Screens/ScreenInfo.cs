namespace Kesh.Client.Ui.Screens;

/// <summary>A screen that was opened, with its windows and its context.</summary>
public sealed class ScreenInfo(ScreenType screen, List<Window> views, ScreenData? screenData, object? context)
{
    public const int NoSorting = int.MinValue;

    public ScreenType Screen => screen;

    /// <summary>The screen's windows. They are the same objects each time the screen opens.</summary>
    public List<Window> Views => views;

    public ScreenData? ScreenData => screenData;

    public object? Context => context;

    public bool IsOpened { get; private set; }

    public bool IsFullScreen => views.Exists(static window => window.Fullscreen);

    public int SortingOrder => screenData is { OverrideSorting: true } ? screenData.SortingOrder : NoSorting;

    public void SetOpened(bool isOpened)
    {
        for (var i = 0; i < views.Count; i++)
        {
            views[i].SetOpened(isOpened, context, screen);
        }

        IsOpened = isOpened;
    }

    public void SetVisible(bool isVisible)
    {
        for (var i = 0; i < views.Count; i++)
        {
            views[i].SetVisible(isVisible);
        }
    }

    /// <summary>Draws the screen above the others.</summary>
    public void RestoreSiblings()
    {
        foreach (var window in views)
        {
            if (window is { IsDestroyed: false, Node.ActiveSelf: true })
            {
                window.Node.MoveToLast();
            }
        }
    }
}
