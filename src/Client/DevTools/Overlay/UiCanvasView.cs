/*
 * Builds an overlay for developers once and refreshes its text while the game ticks. Initialize
 * leaves _line null unless the options are for development, and Tick relies on that to do nothing.
 * Otherwise the pictures are laid first and two labels after them; a SafeAreaView fills the second
 * label. Tick updates the line's visibility at each call, but its size and text only every half
 * second.
 */
using System.Globalization;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Platform;
using Kesh.Client.User;
using Kesh.Content.Facts;
using Kesh.Core.Rooms;
using Kesh.Core.Time;
using Kesh.Engine.Drawing;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;
using Kesh.Simulation.Units;

namespace Kesh.Client.DevTools.Overlay;

/// <summary>
/// Shows information for developers above a scene, such as reference pictures and a line with the frame rate, the
/// player and the connection.
/// </summary>
public sealed class UiCanvasView(
    GameOptions options, Canvas canvas, Stage stage, DB facts, UserInfo userInfo, SessionManager sessionManager, AppContext appContext, Tweaks tweaks,
    SafeAreaEnhanced safeArea, IRoomClient rooms, Slot<BattleContext>? battle = null, Teams? teams = null) : IInitializable, ITickable
{
    /// <summary>Maximum size of the letters, in points.</summary>
    private const float LargestLetters = 30f;

    private const float LineHeight = 1.25f;
    private const double Pause = 0.5;

    private Label? _line;
    private Label? _area;
    private double _next;

    public void Initialize()
    {
        if (!options.IsDev)
        {
            return;
        }

        var area = OverlayCanvas.Create("Overlay", canvas.Node);
        foreach (var picture in facts.GetFirst<UiToolsConfig>().OverlapImages.Where(static picture => picture is { Enabled: true, Texture.Length: > 0 }))
        {
            Lay(picture, area.Parent!);
        }

        _line = Write("Line", area, TextAnchor.Bottom);
        _area = Write("Safe area", area, TextAnchor.Bottom);
        area.Add(new SafeAreaView { SafeArea = safeArea, Tweaks = tweaks, Label = _area });
    }

    public void Tick()
    {
        if (_line == null)
        {
            return;
        }

        // Set before the pause is checked, so that the switch takes effect at once.
        _line.Node.ActiveSelf = !tweaks.DisableDebugInfo;
        if (tweaks.DisableDebugInfo || stage.Loop.Clock.RealTime < _next)
        {
            return;
        }

        _next = stage.Loop.Clock.RealTime + Pause;
        // Letters take 3 % of the screen's width, but at most 30 points, and are then converted to
        // canvas units. With a width of 1000, 2 pixels per point and a scale factor of 2, this is
        // min(60, 30) / 2 = 15.
        var size = Math.Min(LargestLetters * stage.PixelsPerPoint, MathF.Round(stage.Size.X * 3f / 100f)) / canvas.ScaleFactor;
        _line.Style = _line.Style with { Size = size };
        _area!.Style = _area.Style with { Size = size };
        // Both labels are anchored at the bottom, so this one is raised by a line to keep them
        // apart: a size of 15 gives 18.75.
        _area.Node.Rect!.Stretch(bottom: size * LineHeight);
        _line.Text = Describe();
    }

    private static Label Write(string name, Node area, TextAnchor anchor)
    {
        var label = UiRect.Create(name, area).Stretch().Node
            .Add(new Label { Style = new TextStyle { Anchor = anchor, IsRich = false, Wraps = false, Outline = 0.12f } });
        label.Tint = Rgba.White with { A = 204 };
        return label;
    }

    private void Lay(OverlapImageData picture, Node canvasNode)
    {
        var image = UiRect.Create("Picture", canvasNode).Stretch().Node.Add(new Image { Sprite = stage.Art.Find(picture.Texture), IsTouchable = false });
        // Clamped first, because a value outside 0 to 1 wouldn't fit into a byte. The cast cuts
        // off the fraction, so 0.5 becomes 127.
        image.Tint = Rgba.White with { A = (byte)(Math.Clamp(picture.Alpha, 0f, 1f) * 255f) };
        // ScaleToFit keeps the picture's proportions and ScaleAndCrop covers the area.
        // StretchToFill gets neither setting.
        image.KeepsAspect = picture.ScaleMode == ScaleMode.ScaleToFit;
        image.Mode = picture.ScaleMode == ScaleMode.ScaleAndCrop ? ImageMode.Cover : ImageMode.Plain;
    }

    private string Describe()
    {
        var line = new System.Text.StringBuilder();
        // The average is left out until Fps is full.
        if (appContext.Fps.IsFull())
        {
            line.Append(CultureInfo.InvariantCulture, $"{MathF.Round(appContext.AverageFps)}");
        }

        var host = sessionManager.Session?.Esrv?.Host ?? "";
        // Only the part before the first dot is shown: "alpha.beta" becomes "alpha". Without a
        // session or a dot, nothing but the space is added.
        line.Append(' ').Append(host.Contains('.', StringComparison.Ordinal) ? host[..host.IndexOf('.', StringComparison.Ordinal)] : "");
        line.Append(CultureInfo.InvariantCulture, $" u{userInfo.Id.Value} v{options.Version} {options.Clock.GetUtcNow().UtcDateTime.ToShortCyrString()}");
        if (rooms.IsConnected)
        {
            line.Append(rooms.IsMasterClient ? " M" : " S");
            if (battle?.Value is { } battleContext)
            {
                // Seconds become whole milliseconds, so 0.042 is shown as "m42". A result of 0 is
                // left out, and so is the master's own value.
                var toMaster = MathF.Round(battleContext.MasterRoundTripTime.Average.Value * 1000f);
                line.Append(teams?.Self is { } self ? self.Team == Team.Blue ? " B" : " R" : "");
                line.Append(toMaster != 0f && !rooms.IsMasterClient ? string.Create(CultureInfo.InvariantCulture, $" m{toMaster}") : "");
            }

            line.Append(CultureInfo.InvariantCulture, $" p{rooms.RoundTripTime}");
        }

        return line.ToString();
    }
}
