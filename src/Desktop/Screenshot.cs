/*
 * Copies the device's back buffer into memory, logs an error if it holds a single colour, and
 * writes it as a PNG file, turning disk errors into a false result.
 */
using System.Runtime.InteropServices;
using Kesh.Runtime;
using Microsoft.Xna.Framework.Graphics;
using SkiaSharp;

namespace Kesh.Desktop;

internal static class Screenshot
{
    /// <summary>
    /// Saves what the window shows as a PNG file. If the file can't be written, this is logged and the result is false.
    /// </summary>
    public static bool Save(GraphicsDevice device, string path)
    {
        var size = device.PresentationParameters;
        // Each pixel takes four bytes, so 1920 by 1080 pixels need 8,294,400.
        var pixels = new byte[size.BackBufferWidth * size.BackBufferHeight * 4];
        device.GetBackBufferData(pixels);
        var colors = MemoryMarshal.Cast<byte, int>(pixels);
        // Each int is one whole pixel, compared with the first. A picture of one colour is logged
        // but still saved.
        if (!colors.ContainsAnyExcept(colors[0]))
        {
            Log.Error("#app# The window shows nothing but one colour");
        }

        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            // Opaque keeps leftover alpha values in the buffer from making the picture
            // see-through.
            var info = new SKImageInfo(size.BackBufferWidth, size.BackBufferHeight, SKColorType.Rgba8888, SKAlphaType.Opaque);
            using var image = SKImage.FromPixelCopy(info, pixels);
            using var png = image.Encode(SKEncodedImageFormat.Png, 100);
            using var file = File.Create(path);
            png.SaveTo(file);
            return true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error($"#app# Can't save the picture as {path}: {error.Message}");
            return false;
        }
    }
}
