using Kesh.Engine.Drawing;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;

namespace Kesh.Desktop;

/// <content>The picture of the previous frame that dissolves in the new ones.</content>
internal sealed partial class DrawListRenderer
{
    /// <summary>
    /// Maximum number of pixels of a picture in full size. In larger windows, half the width and height are enough.
    /// </summary>
    private const int LargestPicture = 1 << 22;

    private readonly Vertex[] _corners = new Vertex[4];

    /// <summary>Size of the window when a list was last drawn, in pixels.</summary>
    private Point _size;

    private RenderTarget2D? _picture;

    /// <summary>Opacity of the picture in the frame that the window shows.</summary>
    private float _opacity;

    /// <summary><see cref="Dissolve.Count"/> of the latest picture.</summary>
    private int _dissolveCount;

    /// <summary>
    /// Keeps a picture of the frame that the window shows if it has to dissolve. Call this before anything of the new
    /// frame is copied or drawn.
    /// </summary>
    public void Keep(Dissolve dissolve)
    {
        if (dissolve.Opacity <= 0f)
        {
            _picture?.Dispose();
            _picture = null;
        }
        else if (_dissolveCount != dissolve.Count && HasShownList)
        {
            // The previous frame's quads are still in the buffers.
            var half = _size.X * _size.Y > LargestPicture ? 2 : 1;
            var picture = new RenderTarget2D(_device, _size.X / half, _size.Y / half);
            _device.SetRenderTarget(picture);
            _device.Clear(Color.Transparent);
            DrawCopied();
            _device.SetRenderTarget(null);
            _picture?.Dispose();
            _picture = picture;
        }

        _dissolveCount = dissolve.Count;
    }

    private void DrawPicture()
    {
        if (_picture == null || _opacity <= 0f)
        {
            return;
        }

        var color = Rgba.White.Premultiply(_opacity);
        for (var i = 0; i < _corners.Length; i++)
        {
            var (right, top) = (i & 1, i >> 1);
            _corners[i] = new Vertex(
                new System.Numerics.Vector2(right * _size.X, top * _size.Y), 0f, color, new System.Numerics.Vector2(right, 1 - top));
        }

        _effect.Texture = _picture;
        _effect.FogEnabled = false;
        _effect.CurrentTechnique.Passes[0].Apply();
        _device.DrawUserPrimitives(PrimitiveType.TriangleStrip, _corners, 0, 2, Layout);
    }
}
