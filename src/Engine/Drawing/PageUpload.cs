namespace Kesh.Engine.Drawing;

/// <summary>Pixels on their way to a texture: premultiplied RGBA, first row on top.</summary>
public readonly record struct PageUpload(int X, int Y, int Width, int Height, byte[] Pixels);
