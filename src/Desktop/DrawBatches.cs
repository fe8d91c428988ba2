using System.Runtime.InteropServices;
using Kesh.Engine.Drawing;

namespace Kesh.Desktop;

/// <summary>Combines neighbouring items of a draw list, to get as few draw calls as possible.</summary>
internal sealed class DrawBatches
{
    private readonly List<Batch> _all = [];

    public ReadOnlySpan<Batch> All => CollectionsMarshal.AsSpan(_all);

    /// <summary>
    /// Number of draw calls below the previous frame while it dissolves. If it is larger than the number of all,
    /// nothing covers the previous frame.
    /// </summary>
    public int BelowPreviousFrame { get; private set; } = int.MaxValue;

    public void Clear()
    {
        _all.Clear();
        BelowPreviousFrame = int.MaxValue;
    }

    /// <summary>
    /// Adds an item to the last draw call if both have the same texture page and fill colour; otherwise starts a new
    /// draw call. A missing page matches any page, and a missing fill colour matches any colour.
    /// </summary>
    public void Add(in DrawItem item, int firstQuad)
    {
        if (item.QuadCount == 0)
        {
            BelowPreviousFrame = _all.Count;
            return;
        }

        if (_all.Count > 0 && _all.Count != BelowPreviousFrame)
        {
            var last = _all[^1];
            if ((item.Page == null || last.Page == null || item.Page == last.Page) &&
                (item.FillColor == default || last.Fill == default || item.FillColor == last.Fill))
            {
                _all[^1] = new Batch(
                    last.Page ?? item.Page,
                    last.Fill == default ? item.FillColor : last.Fill,
                    last.FirstQuad,
                    last.QuadCount + item.QuadCount);
                return;
            }
        }

        _all.Add(new Batch(item.Page, item.FillColor, firstQuad, item.QuadCount));
    }

    public readonly record struct Batch(TexturePage? Page, Rgba Fill, int FirstQuad, int QuadCount);
}
