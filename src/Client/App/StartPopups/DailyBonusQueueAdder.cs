using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Core.Time;

namespace Kesh.Client.App.StartPopups;

/// <summary>Shows the daily bonus if the player has finished the tutorial and hasn't taken the bonus today.</summary>
public sealed class DailyBonusQueueAdder(ScreenQueueController queue, UserInfo userInfo, ServerTime time, Tweaks tweaks)
    : IScreenQueueAdder
{
    public bool TryEnqueue()
    {
        if (tweaks.SkipPopupsOnStart || !userInfo.IsHardTutorialComplete || !userInfo.DailyRewardsTime.Value.IsYesterdayOrLater(time))
        {
            return false;
        }

        queue.Add(ScreenType.DailyBonus);
        return true;
    }
}
