using System.Drawing;
using System.Globalization;

namespace Kesh.Engine.Ui;

/// <summary>
/// Chooses where the game's window opens. The rectangles of windows don't include their frames, and those of screens
/// don't include the system's bars. y points down.
/// </summary>
public static class WindowPlace
{
    /// <summary>Height that is left free for the frame above the window, in pixels.</summary>
    private const int TitleHeight = 40;

    /// <summary>
    /// Minimum free height of a screen for a portrait window, in pixels. With less, the window opens in landscape even
    /// if the screen is in portrait.
    /// </summary>
    private const int LeastUprightHeight = 850;

    /// <summary>
    /// Minimum width and height of the visible part of a window, in pixels. If less would be visible in the previous
    /// place, the window opens elsewhere, because the player couldn't find it.
    /// </summary>
    private const int LeastInSight = 100;

    private static readonly Size MostUpright = new(562, 1000);
    private static readonly Size MostWide = new(1600, 900);

    /// <param name="kept">
    /// Text from <see cref="Write"/> that contains the window's previous place. It is ignored if it is invalid or
    /// doesn't suit the screens.
    /// </param>
    /// <param name="screens">All screens, with the main one first.</param>
    public static Rectangle Choose(string kept, IReadOnlyList<Rectangle> screens) =>
        Read(kept) is { } place && screens.Any(screen => IsOn(screen, place)) ? place : ChooseFirst(screens[0]);

    public static string Write(Rectangle place) => string.Create(CultureInfo.InvariantCulture, $"{place.X} {place.Y} {place.Width} {place.Height}");

    /// <summary>
    /// Returns a place for the window in the middle of the screen. The window is in landscape if the screen is, or if
    /// the screen isn't high enough for portrait.
    /// </summary>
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

    /// <summary>
    /// Whether the screen is large enough for the window and shows a part of its upper edge, where the title bar is.
    /// </summary>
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
