using System.Drawing;
using System.Globalization;

namespace Kesh.Engine.Ui;

/// <summary>
/// Where a window opens: without its frame, on screens without the bars that the system keeps there. As everywhere on a desktop, y
/// points down.
/// </summary>
public static class WindowPlace
{
    /// <summary>Of the window's frame, above it.</summary>
    private const int TitleHeight = 40;

    /// <summary>On lower upright screens, too, a wide window shows more than a small upright one.</summary>
    private const int LeastUprightHeight = 850;

    /// <summary>So much of a window must be on a screen, or nobody finds it again.</summary>
    private const int LeastInSight = 100;

    private static readonly Size MostUpright = new(562, 1000);
    private static readonly Size MostWide = new(1600, 900);

    /// <param name="kept">What <see cref="Write"/> made of the place where the player left the window; anything else counts as nothing.</param>
    /// <param name="screens">The first is the main one.</param>
    public static Rectangle Choose(string kept, IReadOnlyList<Rectangle> screens) =>
        Read(kept) is { } place && screens.Any(screen => IsOn(screen, place)) ? place : ChooseFirst(screens[0]);

    public static string Write(Rectangle place) => string.Create(CultureInfo.InvariantCulture, $"{place.X} {place.Y} {place.Width} {place.Height}");

    /// <summary>In the middle, as wide or as upright as the screen, and no larger.</summary>
    private static Rectangle ChooseFirst(Rectangle screen)
    {
        var free = new Size(screen.Width, screen.Height - TitleHeight);
        var isWide = screen.Width > screen.Height || free.Height < LeastUprightHeight;
        var size = Fit(isWide ? MostWide : MostUpright, free);
        return new Rectangle(
            screen.X + ((free.Width - size.Width) / 2), screen.Y + TitleHeight + ((free.Height - size.Height) / 2), size.Width, size.Height);
    }

    private static Size Fit(Size most, Size free)
    {
        var scale = Math.Min(1f, Math.Min((float)free.Width / most.Width, (float)free.Height / most.Height));
        return new Size((int)(most.Width * scale), (int)(most.Height * scale));
    }

    /// <summary>As a whole it would fit there, and the player can grasp its title.</summary>
    private static bool IsOn(Rectangle screen, Rectangle place) =>
        place.Width <= screen.Width && place.Height <= screen.Height && place.Y >= screen.Y && place.Y <= screen.Bottom - LeastInSight
        && Math.Min(place.Right, screen.Right) - Math.Max(place.X, screen.X) >= LeastInSight;

    private static Rectangle? Read(string kept)
    {
        var numbers = new List<int>();
        foreach (var word in kept.Split(' '))
        {
            if (!int.TryParse(word, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var number) || Math.Abs((long)number) > short.MaxValue)
            {
                return null;
            }

            numbers.Add(number);
        }

        return numbers is [var x, var y, >= LeastInSight and var width, >= LeastInSight and var height] ? new Rectangle(x, y, width, height) : null;
    }
}
