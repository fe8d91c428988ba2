using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Tests.Ui;

/// <summary>Remembers what it was told.</summary>
public sealed class TestWindow : Window
{
    /// <summary>Done at the next opening of any.</summary>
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

/// <summary>Needs what nobody has.</summary>
public sealed class FailingWindow(Version version) : Window
{
    public Version Version => version;
}
