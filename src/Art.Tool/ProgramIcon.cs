using System.Buffers.Binary;
using Kesh.Engine.Art;
using SkiaSharp;
using Svg.Skia;

namespace Kesh.Art.Tool;

/// <summary>Draws the icon of the game's program and window in the formats that the build needs.</summary>
public static class ProgramIcon
{
    /// <summary>Width and height of the window's icon, in pixels.</summary>
    private const int WindowSize = 128;

    private const int BitmapHeader = 14;
    private const int BitmapInfo = 40;
    private const int IconHeader = 6;
    private const int IconEntry = 16;

    /// <summary>Two numbers of 16 bits, as both formats need them: one colour layer, and 32 bits per pixel.</summary>
    private const int OneLayer = 1 | (32 << 16);

    /// <summary>Sizes in which Windows shows the icon of a program, in pixels.</summary>
    private static readonly int[] Sizes = [16, 20, 24, 32, 40, 48, 64, 256];

    /// <summary>
    /// Writes Icon.bmp, which becomes the window's icon, and Icon.ico, which is for the program's file on Windows.
    /// </summary>
    public static void Write(string drawing, string folder)
    {
        using var svg = new SKSvg();
        var picture = svg.FromSvg(DrawingText.Read(drawing)) ?? throw new FormatException($"{drawing} can't be drawn");
        File.WriteAllBytes(Path.Combine(folder, "Icon.bmp"), ToBitmap(picture));
        File.WriteAllBytes(Path.Combine(folder, "Icon.ico"), ToIcon(picture));
    }

    /// <summary>Returns a BMP file with 32 bits per pixel, the bottom row first.</summary>
    private static byte[] ToBitmap(SKPicture picture)
    {
        using var image = Draw(picture, WindowSize);
        const int start = BitmapHeader + BitmapInfo;
        const int row = WindowSize * 4;
        var file = new byte[start + (row * WindowSize)];
        "BM"u8.CopyTo(file);
        Put(file, 2, file.Length);
        Put(file, 10, start);
        Put(file, BitmapHeader, BitmapInfo);
        Put(file, BitmapHeader + 4, WindowSize);
        Put(file, BitmapHeader + 8, WindowSize);
        Put(file, BitmapHeader + 12, OneLayer);
        for (var y = 0; y < WindowSize; y++)
        {
            image.GetPixelSpan().Slice(y * row, row).CopyTo(file.AsSpan(start + ((WindowSize - 1 - y) * row)));
        }

        return file;
    }

    /// <summary>Returns an ICO file that contains a PNG picture for each size.</summary>
    private static byte[] ToIcon(SKPicture picture)
    {
        var pictures = Sizes.Select(size =>
        {
            using var image = Draw(picture, size);
            using var data = image.Encode(SKEncodedImageFormat.Png, 100);
            return data.ToArray();
        }).ToList();
        var header = new byte[IconHeader + (IconEntry * Sizes.Length)];

        // The file's type is 1, which means an icon. The number of pictures follows.
        Put(header, 2, 1 | (Sizes.Length << 16));
        var start = header.Length;
        for (var i = 0; i < Sizes.Length; i++)
        {
            // The format writes 256 as 0.
            var entry = IconHeader + (IconEntry * i);
            header[entry] = header[entry + 1] = (byte)Sizes[i];
            Put(header, entry + 4, OneLayer);
            Put(header, entry + 8, pictures[i].Length);
            Put(header, entry + 12, start);
            start += pictures[i].Length;
        }

        return [.. header, .. pictures.SelectMany(static bytes => bytes)];
    }

    private static SKBitmap Draw(SKPicture picture, int size)
    {
        var bitmap = new SKBitmap(new SKImageInfo(size, size, SKColorType.Bgra8888, SKAlphaType.Unpremul));
        using var surface = SKSurface.Create(new SKImageInfo(size, size, SKColorType.Bgra8888, SKAlphaType.Premul));
        surface.Canvas.Scale(size / picture.CullRect.Width);
        surface.Canvas.DrawPicture(picture);
        using var image = surface.Snapshot();
        image.ReadPixels(bitmap.Info, bitmap.GetPixels(), bitmap.RowBytes, 0, 0);
        return bitmap;
    }

    private static void Put(byte[] file, int at, int value) => BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(at), value);
}
