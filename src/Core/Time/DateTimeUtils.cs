using System.Globalization;

namespace Kesh.Core.Time;

/// <summary>
/// Compares dates with the server's clock, converts them to and from Unix time, and formats them for developers.
/// </summary>
public static class DateTimeUtils
{
    private const double FirstSecond = -62135596800;
    private const double LastSecond = 253402300799;

    // The game runs without the system's data about languages, so it has its own Russian names of the months. They are
    // in the form that is used after the number of a day.
    private static readonly string[] Months =
    [
        "января", "февраля", "марта", "апреля", "мая", "июня",
        "июля", "августа", "сентября", "октября", "ноября", "декабря",
    ];

    /// <summary>
    /// Converts Unix time to a date. A time that is too early or too late for a <see cref="DateTime"/> becomes the
    /// first or last possible second instead of causing an error.
    /// </summary>
    public static DateTime CreateFromUnixTime(double seconds) => double.IsNaN(seconds)
        ? DateTime.UnixEpoch
        : DateTime.UnixEpoch.AddSeconds(Math.Clamp(seconds, FirstSecond, LastSecond));

    /// <summary>Returns Unix time in whole seconds. The value is always treated as UTC.</summary>
    public static long GetUnixTimeStampUtc(this DateTime value) => (long)(value - DateTime.UnixEpoch).TotalSeconds;

    /// <summary>Returns Unix time with fractions of a second. A local time is converted first.</summary>
    public static double GetUnixTimeStampPrecise(this DateTime value) =>
        (value.ToUniversalTime() - DateTime.UnixEpoch).TotalSeconds;

    public static int GetUnixTimeStamp(this DateTime value) => (int)GetUnixTimeStampPrecise(value);

    public static DateTime BeginOfDay(this DateTime value) => new(value.Year, value.Month, value.Day);

    public static DateTime EndOfDay(this DateTime value) => value.BeginOfDay().AddMilliseconds(24 * 60 * 60 * 1000 - 1);

    public static bool IsToday(this DateTime value, ServerTime clock) => clock.UtcNow.Date == value.Date;

    /// <summary>Whether the date is yesterday or earlier.</summary>
    public static bool IsYesterdayOrLater(this DateTime value, ServerTime clock) => clock.UtcNow.Date > value.Date;

    public static bool InFuture(this DateTime value, ServerTime clock) => value.ToUniversalTime() > clock.UtcNow;

    public static bool InPast(this DateTime value, ServerTime clock) => value.ToUniversalTime() < clock.UtcNow;

    /// <summary>Returns the time until this date; negative if it has passed.</summary>
    public static TimeSpan SpanAfterNow(this DateTime value, ServerTime clock) => value.ToUniversalTime() - clock.UtcNow;

    public static string ToLongCyrString(this DateTime value)
    {
        var local = value.ToLocalTime();
        return string.Create(
            CultureInfo.InvariantCulture, $"{local:dd} {Months[local.Month - 1]} {local:yyyy HH:mm:ss}");
    }

    public static string ToShortCyrString(this DateTime value) =>
        value.ToLocalTime().ToString("dd.MM.yy-HH:mm:ss", CultureInfo.InvariantCulture);
}
