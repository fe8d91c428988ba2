using Kesh.Core.Text;

namespace Kesh.Core.Time;

/// <summary>Provides the texts in the player's language.</summary>
public interface IPhrases
{
    string GetPhrase(string code);
}

public static class CountdownText
{
    private const string DaysAndHours = "BattlePass_tmp_10";
    private const string HoursAndMinutes = "BattlePass_tmp_11";

    /// <summary>Returns a remaining time in days and hours, or in hours and minutes if it is less than a day.</summary>
    public static string GetFormattedString(this TimeSpan span, IPhrases phrases)
    {
        var (phrase, first, second) = span.Days <= 0
            ? (HoursAndMinutes, Math.Floor(span.TotalHours), span.Minutes)
            : (DaysAndHours, Math.Floor(span.TotalDays), span.Hours);
        return phrases.GetPhrase(phrase).Replace("{0}", "{0:00}".F(first)).Replace("{1}", "{0:00}".F(second));
    }
}
