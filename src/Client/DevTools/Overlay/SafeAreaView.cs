using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Platform;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.DevTools.Overlay;

/// <summary>
/// Shows the phone's model and safe area for a few seconds, at the start of a scene and whenever the area changes. The
/// safe area is the part of the screen that the phone's camera doesn't cover.
/// </summary>
public sealed class SafeAreaView : Component, IUpdated
{
    private const double Glance = 3.0;

    private Box _area;
    private double _end;

    public required SafeAreaEnhanced SafeArea { get; init; }

    public required Tweaks Tweaks { get; init; }

    public required Label Label { get; init; }

    public void Update()
    {
        if (_area != SafeArea.GetSafeArea())
        {
            _area = SafeArea.GetSafeArea();
            _end = Stage.Loop.Clock.RealTime + Glance;
            Label.Text = SafeArea.Describe();
            Log.Info($"SafeAreaView. {Label.Text}");
        }

        Label.Node.ActiveSelf = !Tweaks.DisableDebugInfo && Stage.Loop.Clock.RealTime < _end;
    }
}
