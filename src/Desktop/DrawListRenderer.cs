using Kesh.Engine.Drawing;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;

namespace Kesh.Desktop;

/// <summary>
/// Draws a sorted draw list with the graphics card. The quads are copied in the order in which they were added to the
/// list, and an index buffer puts them into drawing order. A list that hasn't changed isn't copied again.
/// </summary>
internal sealed partial class DrawListRenderer : IDisposable
{
    private static readonly VertexDeclaration Layout = new(
        new VertexElement(0, VertexElementFormat.Vector3, VertexElementUsage.Position, 0),
        new VertexElement(12, VertexElementFormat.Color, VertexElementUsage.Color, 0),
        new VertexElement(16, VertexElementFormat.Vector2, VertexElementUsage.TextureCoordinate, 0));

    /// <summary>
    /// Maximum number of bytes that are copied to a texture at once. A row of the widest texture fits easily. The frame
    /// waits for the graphics card after each copy, so a few large copies are better than many small ones.
    /// </summary>
    private const int StripSize = 1 << 20;

    private readonly GraphicsDevice _device;
    private readonly byte[] _strip = new byte[StripSize];
    private readonly BasicEffect _effect;
    private readonly DrawBatches _batches = new();
    private readonly DrawList _first = new();
    private DynamicVertexBuffer? _vertices;
    private DynamicIndexBuffer? _indices;
    private int[] _order = [];

    /// <summary>
    /// Number of quads in the index buffer if they are in their original order; otherwise 0. A buffer in the original
    /// order can be used again for the next list that needs no sorting.
    /// </summary>
    private int _plainOrder;
    private DrawList? _shown;
    private int _shownVersion;

    public DrawListRenderer(GraphicsDevice device)
    {
        _device = device;

        // To blend a quad with its fill colour, that colour is drawn as fog. The z coordinate of each vertex says how
        // strong the fog is.
        _effect = new BasicEffect(device)
        {
            TextureEnabled = true, VertexColorEnabled = true, FogStart = 0f, FogEnd = -1f,
        };
    }

    /// <summary>Number of draw calls in the latest frame, without a dissolving picture.</summary>
    public int DrawCalls => _batches.All.Length;

    /// <summary>Whether the window shows a list already, and not only the dots of <see cref="Prepare"/>.</summary>
    private bool HasShownList => _shown != null && _shown != _first;

    /// <summary>
    /// Copies what is new on a page to the graphics card. The first time, also draws a dot with and without a fill
    /// colour. Call this before the first frame, so that the frame needn't wait for the copy, nor for the driver to
    /// compile its programs.
    /// </summary>
    public void Prepare(TexturePage page)
    {
        var isNew = page.Device == null;
        TextureOf(page);
        if (!isNew)
        {
            return;
        }

        var scope = DrawScope.For(System.Numerics.Matrix3x2.Identity);
        foreach (var fill in (ReadOnlySpan<Rgba>)[default, Rgba.White])
        {
            // Draw each dot on its own, because both would share one draw call.
            _first.Clear();
            _first.Add(
                page, default, System.Numerics.Vector2.One, default, default, System.Numerics.Matrix3x2.Identity, scope, Rgba.White, 1f, fill);
            Draw(_first);
        }
    }

    /// <summary>Copies what is new on the list's pages to the graphics card, without drawing anything.</summary>
    public void Upload(DrawList list)
    {
        foreach (ref readonly var item in list.Items)
        {
            TextureOf(item.Page);
        }
    }

    /// <param name="list">What to draw.</param>
    /// <param name="previous">Opacity of the previous frame, from 0 to 1, if a picture of it was kept.</param>
    public void Draw(DrawList list, float previous = 0f)
    {
        if (_shown != list || _shownVersion != list.Version)
        {
            Copy(list);
            (_shown, _shownVersion) = (list, list.Version);
        }

        foreach (var batch in _batches.All)
        {
            TextureOf(batch.Page);
        }

        _size = new Point(_device.Viewport.Width, _device.Viewport.Height);
        _opacity = previous;
        DrawCopied();
    }

    public void Dispose()
    {
        _effect.Dispose();
        _vertices?.Dispose();
        _indices?.Dispose();
        _picture?.Dispose();
    }

    /// <summary>
    /// Draws the list that is in the buffers and the kept picture, with what is on the graphics card. If this is the
    /// previous frame, its pages may already have new contents, such as other letters, or may have been released.
    /// </summary>
    private void DrawCopied()
    {
        _effect.Projection = Matrix.CreateOrthographicOffCenter(0f, _size.X, 0f, _size.Y, -2f, 2f);
        _device.BlendState = BlendState.AlphaBlend;
        _device.DepthStencilState = DepthStencilState.None;
        _device.RasterizerState = RasterizerState.CullNone;
        _device.SamplerStates[0] = SamplerState.LinearClamp;
        _device.SetVertexBuffer(_vertices);
        _device.Indices = _indices;
        var batches = _batches.All;
        for (var i = 0; i < batches.Length; i++)
        {
            if (i == _batches.BelowPreviousFrame)
            {
                DrawPicture();
            }

            var batch = batches[i];
            if ((batch.Page ?? TexturePage.Empty).Device is not Texture2D texture)
            {
                continue;
            }

            _effect.Texture = texture;
            _effect.FogEnabled = batch.Fill != default;
            _effect.FogColor = new Vector3(batch.Fill.R, batch.Fill.G, batch.Fill.B) / 255f;
            _effect.CurrentTechnique.Passes[0].Apply();
            _device.DrawIndexedPrimitives(PrimitiveType.TriangleList, 0, batch.FirstQuad * 6, batch.QuadCount * 2);
        }

        if (_batches.BelowPreviousFrame >= batches.Length)
        {
            DrawPicture();
        }
    }

    private void Copy(DrawList list)
    {
        _batches.Clear();
        var quads = list.QuadCount;
        if (quads == 0)
        {
            return;
        }

        if (_vertices == null || _vertices.VertexCount < quads * 4)
        {
            _vertices?.Dispose();
            _indices?.Dispose();
            var room = (int)System.Numerics.BitOperations.RoundUpToPowerOf2((uint)Math.Max(quads, 1024));
            _vertices = new DynamicVertexBuffer(_device, Layout, room * 4, BufferUsage.WriteOnly);
            _indices = new DynamicIndexBuffer(_device, IndexElementSize.ThirtyTwoBits, room * 6, BufferUsage.WriteOnly);
            _order = new int[room * 6];
            _plainOrder = 0;
        }

        _vertices.SetData(list.VertexBuffer, 0, quads * 4, SetDataOptions.Discard);
        var first = 0;
        var isPlain = true;
        foreach (ref readonly var item in list.Items)
        {
            _batches.Add(item, first);
            isPlain &= item.FirstQuad == first;
            first += item.QuadCount;
        }

        if (!isPlain || _plainOrder < quads)
        {
            WriteOrder(list);
            _plainOrder = isPlain ? quads : 0;
        }
    }

    private void WriteOrder(DrawList list)
    {
        var at = 0;
        foreach (ref readonly var item in list.Items)
        {
            for (var quad = item.FirstQuad; quad < item.FirstQuad + item.QuadCount; quad++, at += 6)
            {
                var corner = quad * 4;
                var six = _order.AsSpan(at, 6);
                six[0] = six[3] = corner;
                six[1] = corner + 1;
                six[2] = six[4] = corner + 2;
                six[5] = corner + 3;
            }
        }

        _indices!.SetData(_order, 0, at, SetDataOptions.Discard);
    }

    private Texture2D TextureOf(TexturePage? page)
    {
        page ??= TexturePage.Empty;
        if (page.Device is not Texture2D texture || texture.GraphicsDevice != _device)
        {
            page.Device = texture = new Texture2D(_device, page.Width, page.Height);
        }

        while (page.TryTakeUpload(out var part))
        {
            var most = Math.Max(1, StripSize / (part.Width * 4));
            for (var row = 0; row < part.Height; row += most)
            {
                var place = new Rectangle(part.X, part.Y + row, part.Width, Math.Min(most, part.Height - row));
                var size = place.Width * place.Height * 4;
                part.Read(row, _strip.AsSpan(0, size));
                texture.SetData(0, place, _strip, 0, size);
            }
        }

        return texture;
    }
}
