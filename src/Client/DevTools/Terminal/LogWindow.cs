using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Runtime;

namespace Kesh.Client.DevTools.Terminal;

/// <summary>
/// Shows the latest lines of the log. While the list is scrolled to its end, new lines appear by themselves.
/// </summary>
[UiScreen(ScreenType.ConsoleLog)]
public sealed class LogWindow : Window
{
    /// <summary>
    /// Maximum number of rows. More would open slowly, because each row has to be measured. To read older lines, save
    /// the log to a file.
    /// </summary>
    private const int MaxRows = 300;

    /// <summary>Number of characters after which a row is cut off.</summary>
    private const int MaxCharacters = 1500;

    private long _shown;

    /// <summary>Closes the log if it is open, so that the developer can see a command's effect in the game.</summary>
    public static void Hide()
    {
        if (ScreenType.ConsoleLog.IsOpened())
        {
            ScreenType.ConsoleLog.Close();
        }
    }

    protected override void OnOpen(object? context)
    {
        CloseOn(ButtonRole.Exit);
        OnChange(ToggleRole.All, _ =>
        {
            _shown = -1;
            Follow();
        });
        _shown = -1;
        EverySecond(Follow);
    }

    private static void Show(ScrollerRow<LogLine> row)
    {
        var (level, text, _) = row.Data;
        row.View!.SetText(TextRole.Title, text.Length > MaxCharacters ? $"{text.AsSpan(0, MaxCharacters)} …" : text);
        row.View.SetState(level switch
        {
            LogLevel.Error => StateRole.NotificationRed,
            LogLevel.Warning => StateRole.NotificationOrange,
            _ => StateRole.Normal,
        });
    }

    private void Follow()
    {
        var list = GetScroller(ScrollerRole.Items)!;
        var isAtEnd = list.Scroller.ScrollPosition >= list.Scroller.ScrollSize - 1f;
        if (_shown == LogHistory.Count || (_shown >= 0 && !isAtEnd))
        {
            return;
        }

        _shown = LogHistory.Count;
        list.Clear();
        foreach (var line in LogHistory.GetLast(MaxRows, onlyOfConsole: !GetToggle(ToggleRole.All)!.IsOn))
        {
            list.AddItem(ScrollerItemRole.Item, line, Show);
        }

        list.ReloadData(1f);
    }
}
