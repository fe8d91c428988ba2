using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Tests.Ui;

/// <summary>A window that records the contexts with which it is opened.</summary>
public sealed class TestWindow : Window
{
    /// <summary>Called once, when the next test window opens.</summary>
    public static Action<TestWindow>? WhenOpened { get; set; }

    public List<object?> Opened { get; } = [];

    public Action? WhenClosed { get; set; }

    protected override void OnOpen(object? context)
    {
        Opened.Add(context);
        var action = WhenOpened;
        WhenOpened = null;
        action?.Invoke(this);
    }

    protected override void OnClose() => WhenClosed?.Invoke();
}

/// <summary>A window that can't be created, because nothing provides its parameter.</summary>
public sealed class FailingWindow(Version version) : Window
{
    public Version Version => version;
}
