using System.Drawing;
using System.Globalization;

namespace Kesh.Engine.Ui;

/// <summary>
/// Chooses where the game's window opens. The rectangles of windows don't include their frames, and those of screens
/// don't include the system's bars. y points down.
/// </summary>
/// <remarks>Constants are in points. A screen with a scale of 150 % has 1.5 pixels per point.</remarks>
public static class WindowPlace
{
    /// <summary>Height that is left free for the frame above the window.</summary>
    private const int TitleHeight = 40;

    /// <summary>
    /// Minimum free height of a screen for a portrait window. With less, the window opens in landscape even if the
    /// screen is in portrait.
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
    /// doesn't suit the screens. If the scale has changed since then, the window keeps its size in points. If the
    /// screens don't show all of the window, it moves onto one of them.
    /// </param>
    /// <param name="screens">All screens, with the main one first.</param>
    /// <param name="wasStretched">
    /// Whether the system enlarged the windows of earlier versions, which stored no scale. Their places are in points.
    /// </param>
    public static ScaledArea Choose(string kept, IReadOnlyList<ScaledArea> screens, bool wasStretched = false)
    {
        if (Read(kept) is not var (place, scale) || FindScreen(screens, place) is not { } screen)
        {
            return ChooseFirst(screens[0]);
        }

        var growth = screen.Scale / (scale ?? 1f);
        var canStay = growth == 1f && IsVisible(place, screens);
        return new ScaledArea(canStay ? place : Grow(place, growth, screen, movesAlong: wasStretched && scale == null), screen.Scale);
    }

    /// <summary>
    /// Returns the text for <see cref="Choose"/>. On an ordinary screen, it contains no scale, so that earlier versions
    /// can read it if the player returns to one.
    /// </summary>
    public static string Write(ScaledArea place)
    {
        var area = string.Create(CultureInfo.InvariantCulture, $"{place.Area.X} {place.Area.Y} {place.Area.Width} {place.Area.Height}");
        return place.Scale == 1f ? area : string.Create(CultureInfo.InvariantCulture, $"{area} {place.Scale}");
    }

    /// <summary>Returns the size in pixels for a window that isn't larger than the screen.</summary>
    /// <param name="most">The wanted size, in points.</param>
    public static Size Fit(Size most, ScaledArea screen)
    {
        var free = FindFree(screen);
        var scale = Math.Min(screen.Scale, Math.Min((float)free.Width / most.Width, (float)free.Height / most.Height));
        return new Size((int)(most.Width * scale), (int)(most.Height * scale));
    }

    /// <summary>
    /// Returns a place for the window in the middle of the screen. The window is in landscape if the screen is, or if
    /// the screen isn't high enough for portrait.
    /// </summary>
    private static ScaledArea ChooseFirst(ScaledArea screen)
    {
        var free = FindFree(screen);
        var isWide = screen.Area.Width > screen.Area.Height || free.Height < LeastUprightHeight * screen.Scale;
        var size = Fit(isWide ? MostWide : MostUpright, screen);
        return screen with
        {
            Area = new Rectangle(free.X + ((free.Width - size.Width) / 2), free.Y + ((free.Height - size.Height) / 2), size.Width, size.Height),
        };
    }

    /// <summary>Returns the part of the screen that a window can use, without the frame above it.</summary>
    private static Rectangle FindFree(ScaledArea screen)
    {
        var title = (int)(TitleHeight * screen.Scale);
        return screen.Area with { Y = screen.Area.Y + title, Height = screen.Area.Height - title };
    }

    /// <summary>Returns the screen that shows most of the window, or null if no screen is suitable.</summary>
    private static ScaledArea? FindScreen(IReadOnlyList<ScaledArea> screens, Rectangle place)
    {
        return screens.Where(screen => IsOn(screen.Area, place)).Cast<ScaledArea?>().MaxBy(screen => GetVisible(screen!.Value.Area));

        long GetVisible(Rectangle screen)
        {
            var visible = Rectangle.Intersect(screen, place);
            return (long)visible.Width * visible.Height;
        }
    }

    /// <summary>
    /// Whether the screen is large enough for the window and shows a part of its upper edge, where the title bar is.
    /// </summary>
    private static bool IsOn(Rectangle screen, Rectangle place) =>
        place.Width <= screen.Width && place.Height <= screen.Height && place.Y >= screen.Y && place.Y <= screen.Bottom - LeastInSight
        && Math.Min(place.Right, screen.Right) - Math.Max(place.X, screen.X) >= LeastInSight;

    /// <summary>Whether the screens together show the whole rectangle.</summary>
    private static bool IsVisible(Rectangle place, IReadOnlyList<ScaledArea> screens)
    {
        if (place.Width <= 0 || place.Height <= 0)
        {
            return true;
        }

        foreach (var screen in screens)
        {
            var seen = Rectangle.Intersect(screen.Area, place);
            if (seen is { Width: > 0, Height: > 0 })
            {
                // The other screens have to show what is above, below, to the left and to the right of this part.
                return IsVisible(Rectangle.FromLTRB(place.Left, place.Top, place.Right, seen.Top), screens)
                    && IsVisible(Rectangle.FromLTRB(place.Left, seen.Bottom, place.Right, place.Bottom), screens)
                    && IsVisible(Rectangle.FromLTRB(place.Left, seen.Top, seen.Left, seen.Bottom), screens)
                    && IsVisible(Rectangle.FromLTRB(seen.Right, seen.Top, place.Right, seen.Bottom), screens);
            }
        }

        return false;
    }

    /// <summary>Enlarges or shrinks a window and moves it onto the screen.</summary>
    /// <param name="movesAlong">
    /// Whether the window's distance from the screen's edges changes, too. If not, its middle stays.
    /// </param>
    private static Rectangle Grow(Rectangle place, float growth, ScaledArea screen, bool movesAlong)
    {
        var free = FindFree(screen);
        var (width, height) = (Math.Min((int)(place.Width * growth), free.Width), Math.Min((int)(place.Height * growth), free.Height));
        var (x, y) = movesAlong
            ? (screen.Area.X + (int)((place.X - screen.Area.X) * growth), screen.Area.Y + (int)((place.Y - screen.Area.Y) * growth))
            : (place.X + ((place.Width - width) / 2), place.Y + ((place.Height - height) / 2));
        return new Rectangle(Math.Clamp(x, free.X, free.Right - width), Math.Clamp(y, free.Y, free.Bottom - height), width, height);
    }

    /// <summary>Returns null if the text is invalid. The scale is null if the text contains none.</summary>
    private static (Rectangle Place, float? Scale)? Read(string kept)
    {
        var words = kept.Split(' ');
        var numbers = new List<int>();
        foreach (var word in words.Take(4))
        {
            if (!int.TryParse(word, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var number) || Math.Abs((long)number) > short.MaxValue)
            {
                return null;
            }

            numbers.Add(number);
        }

        if (numbers is not [var x, var y, >= LeastInSight and var width, >= LeastInSight and var height])
        {
            return null;
        }

        var place = new Rectangle(x, y, width, height);
        return words.Length switch
        {
            4 => (place, null),
            5 when float.TryParse(words[4], NumberStyles.AllowDecimalPoint, CultureInfo.InvariantCulture, out var scale)
                && scale is >= 1f and <= ScaledArea.LargestScale => (place, scale),
            _ => null,
        };
    }
}
