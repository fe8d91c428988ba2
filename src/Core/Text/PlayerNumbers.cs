using System.Globalization;

namespace Kesh.Core.Text;

/// <summary>
/// How numbers are written in all texts for players, such as "1,250.5" in English and "1 250,5" in Russian.
/// </summary>
/// <remarks>In custom formats such as "#,0", the comma stands for the separator between the thousands.</remarks>
public static class PlayerNumbers
{
    private const string EnglishPoint = ".";

    private static readonly NumberFormatInfo English = NumberFormatInfo.ReadOnly(new NumberFormatInfo
    {
        NumberDecimalSeparator = EnglishPoint, NumberGroupSeparator = ",",
    });

    /// <summary>Has no-break spaces between the thousands, so that lines don't break inside a number.</summary>
    private static readonly NumberFormatInfo Other = NumberFormatInfo.ReadOnly(new NumberFormatInfo
    {
        NumberDecimalSeparator = ",", NumberGroupSeparator = "\u00a0",
    });

    /// <param name="language">Code of the language, such as "en".</param>
    public static NumberFormatInfo Of(string language) => language == "en" ? English : Other;

    /// <summary>Returns the format of the languages that use the given decimal point.</summary>
    public static NumberFormatInfo WithPoint(string point) => point == EnglishPoint ? English : Other;
}
