namespace Kesh.Engine.Drawing;

/// <summary>
/// Places rectangles inside a larger one, each as high up as possible. It remembers only the lower edge of what it has
/// placed, so it packs best if tall rectangles come first.
/// </summary>
public sealed class RectanglePacker(int width, int height)
{
    // Outline below the placed rectangles, as steps from left to right. X is where a step starts, and Y is the first
    // free row of pixels there.
    private readonly List<(int X, int Y)> _edge = [(0, 0)];

    /// <summary>Height of the part that is in use, in pixels.</summary>
    public int UsedHeight { get; private set; }

    public bool TryPlace(int w, int h, out int x, out int y)
    {
        var best = -1;
        x = y = 0;
        var bestY = height - h + 1;
        for (var i = 0; i < _edge.Count && _edge[i].X + w <= width; i++)
        {
            var top = 0;
            for (var j = i; j < _edge.Count && _edge[j].X < _edge[i].X + w; j++)
            {
                top = Math.Max(top, _edge[j].Y);
            }

            if (top < bestY)
            {
                (best, bestY) = (i, top);
            }
        }

        if (best < 0 || w > width)
        {
            return false;
        }

        (x, y) = (_edge[best].X, bestY);
        Raise(best, x, x + w, y + h);
        UsedHeight = Math.Max(UsedHeight, y + h);
        return true;
    }

    private void Raise(int at, int from, int to, int bottom)
    {
        var end = at;
        var last = 0;
        while (end < _edge.Count && _edge[end].X < to)
        {
            last = _edge[end++].Y;
        }

        _edge.RemoveRange(at, end - at);
        _edge.Insert(at, (from, bottom));
        if (to < width && (at + 1 == _edge.Count || _edge[at + 1].X > to))
        {
            _edge.Insert(at + 1, (to, last));
        }
    }
}
