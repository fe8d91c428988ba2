using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Core.Time;

namespace Kesh.Client.Records;

/// <summary>
/// Shows how long the season still lasts, in days and hours or in hours and minutes. It writes a new text only once a
/// minute.
/// </summary>
public sealed class SeasonTimer(ReferenceView view, IPhrases phrases)
{
    private long _minutes = -1;

    public void Show(TimeSpan left)
    {
        var minutes = Math.Max(0, left.Ticks) / TimeSpan.TicksPerMinute;
        if (minutes != _minutes)
        {
            _minutes = minutes;
            view.SetText(TextRole.SeasonEndsTimer, TimeSpan.FromMinutes(minutes).GetFormattedString(phrases));
        }
    }
}
