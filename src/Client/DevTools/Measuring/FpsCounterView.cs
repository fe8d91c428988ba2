/*
 * Builds a row of three labels on an overlay canvas and writes frame rates into them. Create makes
 * the canvas and the labels; afterwards, the owner calls SetFps with the record whose values are
 * to be shown.
 */
using System.Globalization;
using System.Numerics;
using Kesh.Client.DevTools.Overlay;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.DevTools.Measuring;

/// <summary>
/// Shows the lowest, average and highest frame rate of the game's current phase, such as home or a battle, as small
/// numbers in a corner.
/// </summary>
public sealed class FpsCounterView : Component
{
    private const float Width = 70f;

    public required Label MinFpsText { get; init; }

    public required Label AverageFpsText { get; init; }

    public required Label MaxFpsText { get; init; }

    public static FpsCounterView Create(Node parent)
    {
        var area = OverlayCanvas.Create("Frame rates", parent);
        var next = 0;
        // The initializers run in the written order and share the counter, so the labels start at
        // x = 8, 78 and 148. Reordering them would swap the numbers' places.
        return area.Add(new FpsCounterView { MinFpsText = Write(), AverageFpsText = Write(), MaxFpsText = Write() });

        Label Write() => UiRect.Create("Number", area)
            .Place(new Vector2(0f, 1f), new Vector2(Width, 36f), new Vector2(8f + (Width * next++), -8f)).Node
            .Add(new Label { Style = new TextStyle { Font = FontLibrary.Bold, Size = 28f, Align = TextAlign.Left, Outline = 0.16f } });
    }

    public void SetFps(FpsInfo info)
    {
        Write(MinFpsText, info.MinValue);
        Write(AverageFpsText, info.AverageValue);
        Write(MaxFpsText, info.MaxValue);
    }

    private static void Write(Label label, float fps)
    {
        // Formatting on the stack avoids a new string per number and call. If a value needs more
        // than 16 characters, the label keeps its previous text.
        Span<char> text = stackalloc char[16];
        if (fps.TryFormat(text, out var length, "F0", CultureInfo.InvariantCulture))
        {
            label.SetText(text[..length]);
        }
    }
}
