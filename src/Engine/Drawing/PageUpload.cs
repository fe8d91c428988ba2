namespace Kesh.Engine.Drawing;

/// <summary>Pixels that still have to be copied to a texture, as premultiplied RGBA with the top row first.</summary>
/// <param name="First">Index in the array at which the pixels begin.</param>
public readonly record struct PageUpload(int X, int Y, int Width, int Height, byte[] Pixels, int First);
