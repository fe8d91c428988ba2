using System.Globalization;

namespace Kesh.Core.Time;

/// <summary>Dates against the server's clock, Unix seconds, the bounds of days, and dates for the log.</summary>
public static class DateTimeUtils
{
    private const double FirstSecond = -62135596800;
    private const double LastSecond = 253402300799;

    // No culture data on the player's machine: the months as they stand behind a day's number.
    private static readonly string[] Months =
    [
        "января", "февраля", "марта", "апреля", "мая", "июня",
        "июля", "августа", "сентября", "октября", "ноября", "декабря",
    ];

    /// <summary>What lies beyond the calendar becomes its end: the numbers come from elsewhere.</summary>
    public static DateTime CreateFromUnixTime(double seconds) => double.IsNaN(seconds)
        ? DateTime.UnixEpoch
        : DateTime.UnixEpoch.AddSeconds(Math.Clamp(seconds, FirstSecond, LastSecond));

    /// <summary>Whole seconds, the value taken as UTC whatever its kind.</summary>
    public static long GetUnixTimeStampUtc(this DateTime value) => (long)(value - DateTime.UnixEpoch).TotalSeconds;

    /// <summary>With the fraction; a local value is converted first.</summary>
    public static double GetUnixTimeStampPrecise(this DateTime value) =>
        (value.ToUniversalTime() - DateTime.UnixEpoch).TotalSeconds;

    public static int GetUnixTimeStamp(this DateTime value) => (int)GetUnixTimeStampPrecise(value);

    public static DateTime BeginOfDay(this DateTime value) => new(value.Year, value.Month, value.Day);

    public static DateTime EndOfDay(this DateTime value) => value.BeginOfDay().AddMilliseconds(24 * 60 * 60 * 1000 - 1);

    public static bool IsToday(this DateTime value, ServerTime clock) => clock.UtcNow.Date == value.Date;

    /// <summary>Yesterday or any day before.</summary>
    public static bool IsYesterdayOrLater(this DateTime value, ServerTime clock) => clock.UtcNow.Date > value.Date;

    public static bool InFuture(this DateTime value, ServerTime clock) => value.ToUniversalTime() > clock.UtcNow;

    public static bool InPast(this DateTime value, ServerTime clock) => value.ToUniversalTime() < clock.UtcNow;

    /// <summary>Negative once the value has passed.</summary>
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
