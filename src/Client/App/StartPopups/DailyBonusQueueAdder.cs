using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.App.StartPopups;

/// <summary>
/// Shows the daily bonus if the player has finished the tutorial and hasn't taken the bonus today. If a new day begins
/// while the player is at home, the bonus appears at once.
/// </summary>
public sealed class DailyBonusQueueAdder(ScreenQueueController queue, UserInfo userInfo, AppContext appContext, ServerTime time, Tweaks tweaks)
    : IScreenQueueAdder, ITickable
{
    /// <summary>
    /// The server's date when the bonus was last offered or found to be taken; the latest possible date until then.
    /// </summary>
    private DateTime _day = DateTime.MaxValue;

    private bool IsDue => userInfo.DailyRewardsTime.Value.IsYesterdayOrLater(time);

    public void Tick()
    {
        if (time.UtcNow.Date > _day && appContext.AppPhase.Value == AppPhase.Base)
        {
            TryEnqueue();
        }
    }

    public bool TryEnqueue()
    {
        _day = time.UtcNow.Date;
        if (tweaks.SkipPopupsOnStart || !userInfo.IsHardTutorialComplete || !IsDue)
        {
            return false;
        }

        // The player may take the bonus before it is the popup's turn, because yesterday's popup is still open.
        queue.Add(ScreenType.DailyBonus, condition: () => IsDue);
        return true;
    }
}
