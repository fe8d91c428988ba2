using System.Globalization;
using Kesh.Runtime;

namespace Kesh.Content.Economy;

/// <summary>The seasons of a year. They return every year on the same dates.</summary>
[SettingsTemplate(66, "seasonSettings")]
public sealed partial class SeasonSettings : ContentEntity
{
    /// <summary>The seasons, in the order of their dates.</summary>
    [Required] public List<StructSchedule> Schedule;
    public partial Mailing? NewsId { get; }

    /// <summary>Time for which the game keeps a loaded leaderboard, in seconds.</summary>
    [AtLeast(1)] public int ListCacheLifetime;

    /// <summary>Maximum time for which the game keeps another player's profile, in seconds.</summary>
    [AtLeast(1)] public int UserProfileCacheLifetime;

    /// <summary>Time before the game asks again for a leaderboard that it didn't receive, in seconds.</summary>
    [AtLeast(1)] public int RequestTimeout;
    [Required] public DateTime FirstSeasonTimeStart;

    public sealed partial class StructSchedule : ContentEntity
    {
        /// <summary>The season's start as day, month and time, such as "31-12 10:00:00".</summary>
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

        /// <summary>
        /// Returns the season's start. Ignore its year, which may be wrong because the method remembers the result of
        /// its first call.
        /// </summary>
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
