using System.Globalization;
using System.Text;
using Kesh.Client.Foundation;

namespace Kesh.Client.DevTools.Measuring;

/// <summary>The frame rates of one phase of the game, and those of the windows that were opened in it.</summary>
public sealed class FpsPhaseInfo(AppPhase appPhase) : FpsInfo
{
    public AppPhase AppPhase => appPhase;

    /// <summary>Mode of the battle, if this client started it as the master; otherwise empty.</summary>
    public string Tag { get; set; } = "";

    /// <summary>The windows, in the order in which they were first opened.</summary>
    public List<FpsScreenInfo> Screens { get; } = [];

    public override void ApplyFps(float fps, int frameCount)
    {
        base.ApplyFps(fps, frameCount);
        foreach (var screen in Screens)
        {
            if (screen.Active)
            {
                screen.ApplyFps(fps, frameCount);
            }
        }
    }

    public void OpenScreen(ScreenType type)
    {
        var screen = Find(type);
        if (screen == null)
        {
            Screens.Add(screen = new FpsScreenInfo(type));
        }

        screen.Active = true;
    }

    public void CloseScreen(ScreenType type)
    {
        if (Find(type) is { } screen)
        {
            screen.Active = false;
        }
    }

    public override string ToString()
    {
        var text = new StringBuilder();
        text.Append(CultureInfo.InvariantCulture, $"{AppPhase} ({Tag}), min: {MinValue:F1}, max: {MaxValue:F1}, avg: {AverageValue:F1}\n");
        Screens.ForEach(screen => text.Append('\t').Append(screen).Append('\n'));
        return text.ToString();
    }

    private FpsScreenInfo? Find(ScreenType type) => Screens.Find(screen => screen.ScreenType == type);
}
