using System.Globalization;
using Kesh.Runtime;

namespace Kesh.Content.Economy;

/// <summary>The seasons of the year. They return every year on the same dates.</summary>
[SettingsTemplate(66, "seasonSettings")]
public sealed partial class SeasonSettings : ContentEntity
{
    /// <summary>In the order of the year.</summary>
    [Required] public List<StructSchedule> Schedule;
    public partial Mailing? NewsId { get; }

    /// <summary>Seconds that a list of the best players stays good.</summary>
    [AtLeast(1)] public int ListCacheLifetime;

    /// <summary>Seconds that another player's profile stays good.</summary>
    [AtLeast(1)] public int UserProfileCacheLifetime;

    /// <summary>Seconds until a list is asked for again.</summary>
    [AtLeast(1)] public int RequestTimeout;
    [Required] public DateTime FirstSeasonTimeStart;

    public sealed partial class StructSchedule : ContentEntity
    {
        /// <summary>The start within a year: day, month and time, "31-12 10:00:00".</summary>
        [Required, DateForm("dd-MM HH:mm:ss")] public string DateTime;
        public string StartDate;
        public string StartTime;
        [ByCode(nameof(Phrases.Code)), Required] public partial Phrases? SeasonTitle { get; }
        [Asset(AssetKind.Picture), Required] public string HeaderPicture;
        [Required] public partial SeasonRewards? Rewards { get; }
        [Required] public partial BattlePassSeason? BattlePassRewards { get; }

        private DateTime? _dateCache;

        public string TitleValue
        {
            get
            {
                if (SeasonTitle is { } title)
                {
                    return title.Title;
                }

                Log.Error("Can't find season title");
                return "";
            }
        }

        /// <summary>Only the day and the time within the year count. The first answer stays.</summary>
        public DateTime GetDate(int startYear)
        {
            if (_dateCache is { } known)
            {
                return known;
            }

            var text = string.Create(CultureInfo.InvariantCulture, $"{startYear}-{DateTime}");
            if (!System.DateTime.TryParseExact(
                    text, "yyyy-dd-MM HH:mm:ss", CultureInfo.InvariantCulture, DateTimeStyles.None, out var date))
            {
                Log.Error($"Couldn't parse season start date {text}");
                date = System.DateTime.MinValue;
            }

            _dateCache = date;
            return date;
        }

        partial void AfterUpdate() => _dateCache = null;
    }
}
