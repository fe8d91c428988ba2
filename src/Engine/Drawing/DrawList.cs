using System.Numerics;

namespace Kesh.Engine.Drawing;

/// <summary>
/// Everything that one frame shows, world and UI alike, as quads in window pixels. It is filled in tree order and then
/// sorted by layer and order. Items with the same layer and order stay in tree order.
/// </summary>
public sealed class DrawList
{
    private Vertex[] _vertices = new Vertex[4096];
    private DrawItem[] _items = new DrawItem[256];
    private DrawItem[] _spare = new DrawItem[256];
    private int _quads;
    private int _count;
    private bool _sorted = true;

    /// <summary>Index of the first item of the group that is being filled.</summary>
    private int _groupStart;

    /// <summary>
    /// Index of the first item to which new quads may be added. Quads of different groups never share an item.
    /// </summary>
    private int _closed;

    /// <summary>Four vertices for each quad, in order around its edge.</summary>
    public ReadOnlySpan<Vertex> Vertices => _vertices.AsSpan(0, _quads * 4);

    public Vertex[] VertexBuffer => _vertices;

    public ReadOnlySpan<DrawItem> Items => _items.AsSpan(0, _count);

    public int QuadCount => _quads;

    /// <summary>
    /// Number that grows each time the list is filled, so that the renderer knows whether it has already copied the
    /// vertices.
    /// </summary>
    public int Version { get; private set; }

    public void Clear()
    {
        _quads = 0;
        _count = 0;
        _sorted = true;
        _groupStart = _closed = 0;
        Version++;
    }

    /// <summary>
    /// Starts a group. The items that are added until <see cref="EndGroup"/> are sorted only among themselves. Together
    /// they take a single place in the drawing order.
    /// </summary>
    /// <returns>The state to pass to <see cref="EndGroup"/>.</returns>
    internal GroupMark BeginGroup()
    {
        var outer = new GroupMark(_groupStart, _sorted);
        (_groupStart, _closed, _sorted) = (_count, _count, true);
        return outer;
    }

    /// <param name="outer">The result of <see cref="BeginGroup"/>.</param>
    /// <param name="key">The sort key of the whole group.</param>
    internal void EndGroup(GroupMark outer, uint key)
    {
        var group = _items.AsSpan(_groupStart, _count - _groupStart);
        if (!_sorted)
        {
            SortIntoSpare(group);
            _spare.AsSpan(0, group.Length).CopyTo(group);
        }

        foreach (ref var item in group)
        {
            item.SortKey = key;
        }

        _sorted = outer.IsSorted && (group.IsEmpty || _groupStart == outer.Start || _items[_groupStart - 1].SortKey <= key);
        (_groupStart, _closed) = (outer.Start, _count);
    }

    /// <summary>
    /// Adds the place where the previous frame is drawn while it dissolves. If there are several, the last one in
    /// drawing order counts. If there is none, the previous frame is drawn above everything.
    /// </summary>
    internal void AddPreviousFrame(uint key)
    {
        AddItem(null, 0, key, default);
        _closed = _count;
    }

    /// <summary>Adds a sprite at its own size, with its pivot at the matrix's origin.</summary>
    public void Add(
        Sprite sprite, in Matrix3x2 world, in DrawScope scope, Rgba color, float fill = 0f, Rgba fillColor = default)
    {
        var origin = sprite.Pivot * sprite.Size;
        Add(
            sprite.Page, sprite.PieceMin - origin, sprite.PieceMax - origin, sprite.UvMin, sprite.UvMax, world, scope, color, fill, fillColor);
    }

    /// <summary>
    /// Adds a rectangle that shows a part of a page or, if the page is null, plain colour. Its corners are in the
    /// node's own coordinates, and <paramref name="world"/> transforms them to world coordinates.
    /// </summary>
    public void Add(
        TexturePage? page, Vector2 min, Vector2 max, Vector2 uvMin, Vector2 uvMax, in Matrix3x2 world, in DrawScope scope,
        Rgba color, float fill = 0f, Rgba fillColor = default)
    {
        var packed = color.Premultiply(scope.Alpha);
        if (packed >> 24 == 0)
        {
            return;
        }

        var m = world * scope.View;
        if (m.M12 == 0f && m.M21 == 0f)
        {
            AddStraight(page, min, max, uvMin, uvMax, m, scope, packed, fill, fillColor);
            return;
        }

        AddQuad(
            page,
            new Vertex(Vector2.Transform(min, m), fill, packed, uvMin),
            new Vertex(Vector2.Transform(new Vector2(min.X, max.Y), m), fill, packed, new Vector2(uvMin.X, uvMax.Y)),
            new Vertex(Vector2.Transform(max, m), fill, packed, uvMax),
            new Vertex(Vector2.Transform(new Vector2(max.X, min.Y), m), fill, packed, new Vector2(uvMax.X, uvMin.Y)),
            scope,
            fillColor);
    }

    /// <summary>
    /// Adds a convex shape with four corners in window pixels. For a triangle, pass the last corner twice.
    /// </summary>
    public void AddQuad(
        TexturePage? page, in Vertex a, in Vertex b, in Vertex c, in Vertex d, in DrawScope scope, Rgba fillColor = default)
    {
        if (scope.Clip == DrawScope.NoClip)
        {
            Push(page, a, b, c, d, scope.SortKey, fillColor);
            return;
        }

        Span<Vertex> polygon = stackalloc Vertex[12];
        polygon[0] = a;
        polygon[1] = b;
        polygon[2] = c;
        polygon[3] = d;
        var count = PolygonClip.Clip(polygon, 4, scope.Clip);
        for (var i = 1; i + 1 < count; i += 2)
        {
            Push(page, polygon[0], polygon[i], polygon[i + 1], polygon[Math.Min(i + 2, count - 1)], scope.SortKey, fillColor);
        }
    }

    /// <summary>Whether a picture inside the window hasn't been loaded yet.</summary>
    public bool LacksPictures(Vector2 window)
    {
        foreach (ref readonly var item in Items)
        {
            if (!ReferenceEquals(item.Page, TexturePage.Empty))
            {
                continue;
            }

            for (var quad = item.FirstQuad; quad < item.FirstQuad + item.QuadCount; quad++)
            {
                var (min, max) = (_vertices[quad * 4].Position, _vertices[quad * 4].Position);
                for (var corner = 1; corner < 4; corner++)
                {
                    var at = _vertices[(quad * 4) + corner].Position;
                    (min, max) = (Vector2.Min(min, at), Vector2.Max(max, at));
                }

                if (min.X < window.X && min.Y < window.Y && max.X > 0f && max.Y > 0f)
                {
                    return true;
                }
            }
        }

        return false;
    }

    /// <summary>Sorts the items into drawing order.</summary>
    public void Sort()
    {
        if (_sorted)
        {
            return;
        }

        SortIntoSpare(_items.AsSpan(0, _count));
        (_items, _spare) = (_spare, _items);
        _sorted = true;
    }

    /// <summary>
    /// Radix sort, starting with the lowest byte. Each pass is stable, so items with equal keys stay in tree order.
    /// </summary>
    private void SortIntoSpare(Span<DrawItem> items)
    {
        if (_spare.Length < _items.Length)
        {
            _spare = new DrawItem[_items.Length];
        }

        var from = items;
        var to = _spare.AsSpan(0, items.Length);
        Span<int> starts = stackalloc int[257];
        for (var shift = 0; shift < 24; shift += 8)
        {
            starts.Clear();
            foreach (ref readonly var item in from)
            {
                starts[(int)((item.SortKey >> shift) & 0xFF) + 1]++;
            }

            for (var i = 0; i < 256; i++)
            {
                starts[i + 1] += starts[i];
            }

            foreach (ref readonly var item in from)
            {
                to[starts[(int)((item.SortKey >> shift) & 0xFF)]++] = item;
            }

            // Swap the lists for the next pass. After the third and last pass, the result is in the spare list.
            var written = to;
            to = from;
            from = written;
        }
    }

    private void AddStraight(
        TexturePage? page, Vector2 min, Vector2 max, Vector2 uvMin, Vector2 uvMax, in Matrix3x2 m, in DrawScope scope,
        uint color, float fill, Rgba fillColor)
    {
        var (x0, y0) = ((min.X * m.M11) + m.M31, (min.Y * m.M22) + m.M32);
        var (x1, y1) = ((max.X * m.M11) + m.M31, (max.Y * m.M22) + m.M32);
        var clip = scope.Clip;
        if (clip != DrawScope.NoClip)
        {
            ClipAxis(ref x0, ref x1, ref uvMin.X, ref uvMax.X, clip.X, clip.Z);
            ClipAxis(ref y0, ref y1, ref uvMin.Y, ref uvMax.Y, clip.Y, clip.W);
            if (x0 == x1 || y0 == y1)
            {
                return;
            }
        }

        Push(
            page,
            new Vertex(new Vector2(x0, y0), fill, color, uvMin),
            new Vertex(new Vector2(x0, y1), fill, color, new Vector2(uvMin.X, uvMax.Y)),
            new Vertex(new Vector2(x1, y1), fill, color, uvMax),
            new Vertex(new Vector2(x1, y0), fill, color, new Vector2(uvMax.X, uvMin.Y)),
            scope.SortKey,
            fillColor);
    }

    private static void ClipAxis(ref float a, ref float b, ref float uvA, ref float uvB, float low, float high)
    {
        if (a == b || low >= high)
        {
            b = a;
            return;
        }

        var (start, length, uv, uvLength) = (a, b - a, uvA, uvB - uvA);
        a = Math.Clamp(a, low, high);
        b = Math.Clamp(b, low, high);
        uvA = uv + (uvLength * ((a - start) / length));
        uvB = uv + (uvLength * ((b - start) / length));
    }

    private void Push(
        TexturePage? page, in Vertex a, in Vertex b, in Vertex c, in Vertex d, uint key, Rgba fillColor)
    {
        var at = _quads * 4;
        if (at == _vertices.Length)
        {
            Array.Resize(ref _vertices, at * 2);
        }

        _vertices[at] = a;
        _vertices[at + 1] = b;
        _vertices[at + 2] = c;
        _vertices[at + 3] = d;
        if (page == null)
        {
            // Every page is white at (0, 0), so the renderer can draw plain colour with any page.
            _vertices[at].Uv = _vertices[at + 1].Uv = _vertices[at + 2].Uv = _vertices[at + 3].Uv = Vector2.Zero;
        }

        if (_count > _closed)
        {
            ref var last = ref _items[_count - 1];
            if (last.SortKey == key && ReferenceEquals(last.Page, page) && last.FillColor == fillColor)
            {
                last.QuadCount++;
                _quads++;
                return;
            }
        }

        AddItem(page, 1, key, fillColor);
        _quads++;
    }

    private void AddItem(TexturePage? page, int quads, uint key, Rgba fillColor)
    {
        _sorted &= _count == _groupStart || _items[_count - 1].SortKey <= key;
        if (_count == _items.Length)
        {
            Array.Resize(ref _items, _count * 2);
        }

        _items[_count++] = new DrawItem
        {
            SortKey = key, FirstQuad = _quads, QuadCount = quads, Page = page, FillColor = fillColor,
        };
    }

    /// <summary>State of the outer group while an inner one is being filled.</summary>
    internal readonly record struct GroupMark(int Start, bool IsSorted);
}
