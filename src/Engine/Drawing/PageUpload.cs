namespace Kesh.Engine.Drawing;

/// <summary>Pixels on their way to a texture: premultiplied RGBA, first row on top.</summary>
/// <param name="First">Where in the array they begin.</param>
public readonly record struct PageUpload(int X, int Y, int Width, int Height, byte[] Pixels, int First);
