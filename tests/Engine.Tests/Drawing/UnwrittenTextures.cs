using System.Globalization;
using System.Numerics;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Tests.Drawing;

/// <summary>
/// Keeps texture pages as a graphics card does. A new texture contains left-over memory, which is different each time.
/// </summary>
internal sealed class UnwrittenTextures
{
    private byte _leftOver = 1;

    /// <summary>
    /// Returns everything from which a window consists: for each quad its corners, its colour and the pixels that the
    /// graphics card mixes for it. Places on the texture pages don't matter.
    /// </summary>
    public List<string> Show(DrawList list)
    {
        var quads = new List<string>();
        foreach (ref readonly var item in list.Items)
        {
            if (item.Page != null)
            {
                Take(item.Page);
            }

            for (var quad = item.FirstQuad; quad < item.FirstQuad + item.QuadCount; quad++)
            {
                var corners = list.Vertices.Slice(quad * 4, 4);
                var (min, max) = (corners[0].Uv, corners[0].Uv);
                var text = "";
                foreach (ref readonly var corner in corners)
                {
                    (min, max) = (Vector2.Min(min, corner.Uv), Vector2.Max(max, corner.Uv));
                    text += string.Create(CultureInfo.InvariantCulture, $"({corner.Position.X:0.00}, {corner.Position.Y:0.00}) ");
                }

                quads.Add($"{text}{corners[0].Color:x8} {(item.Page?.Device as Texture)?.Mixed(min, max) ?? "plain"}");
            }
        }

        return quads;
    }

    /// <summary>Copies what is new on a page to its texture.</summary>
    /// <returns>The number of copies.</returns>
    public int Take(TexturePage page)
    {
        if (page.Device is not Texture texture)
        {
            page.Device = texture = new Texture(page.Width, page.Height, _leftOver++);
        }

        var copies = 0;
        for (; page.TryTakeUpload(out var part); copies++)
        {
            texture.Copy(part);
        }

        return copies;
    }

    private sealed class Texture : IDisposable
    {
        private readonly int _width;
        private readonly int _height;
        private readonly byte[] _pixels;

        public Texture(int width, int height, byte leftOver)
        {
            (_width, _height, _pixels) = (width, height, new byte[width * height * 4]);
            Array.Fill(_pixels, leftOver);
        }

        public void Copy(in PageUpload part)
        {
            for (var row = 0; row < part.Height; row++)
            {
                part.Read(row, RowAt(part.X, part.Y + row, part.Width));
            }
        }

        /// <summary>
        /// Returns the size and a hash of the part whose pixels are mixed if something is drawn between two texture
        /// coordinates. At any point, these are the four pixels whose centres are nearest.
        /// </summary>
        public string Mixed(Vector2 min, Vector2 max)
        {
            // Leave out pixels that would have a share of less than a hundredth.
            const float Rounding = 0.01f;
            var size = new Vector2(_width, _height);
            var first = (min * size) - new Vector2(0.5f - Rounding);
            var last = (max * size) - new Vector2(0.5f + Rounding);
            var (left, top) = (Math.Max(0, (int)MathF.Floor(first.X)), Math.Max(0, (int)MathF.Floor(first.Y)));
            var right = Math.Clamp((int)MathF.Ceiling(last.X), left, _width - 1);
            var bottom = Math.Clamp((int)MathF.Ceiling(last.Y), top, _height - 1);
            var hash = new HashCode();
            for (var row = top; row <= bottom; row++)
            {
                hash.AddBytes(RowAt(left, row, right + 1 - left));
            }

            return $"{right + 1 - left} × {bottom + 1 - top} pixels, {hash.ToHashCode():x8}";
        }

        public void Dispose() => Array.Clear(_pixels);

        private Span<byte> RowAt(int x, int y, int width) => _pixels.AsSpan(((y * _width) + x) * 4, width * 4);
    }
}
