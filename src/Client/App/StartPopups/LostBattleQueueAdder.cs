using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Text;

namespace Kesh.Client.App.StartPopups;

/// <summary>
/// Tells the player that a battle which was cut short counts as a defeat, and how many rating points a duel has cost.
/// After an adventure, tells them that the treasure map is used up. These popups don't delay the tutorial.
/// </summary>
public sealed class LostBattleQueueAdder(ScreenQueueController queue, UserInfo userInfo, Storage storage) : IScreenQueueAdder
{
    public bool TryEnqueue()
    {
        if (userInfo.LostBattle is { } lost)
        {
            var alert = new AlertContext
            {
                Title = storage.GetPhrase(lost.IsCoop ? "LostCoop_title" : "LostDuel_title"),
                Description = lost.IsCoop ? storage.GetPhrase("LostCoop_text")
                    : lost.Cost > 0 ? storage.GetPhrase("LostDuel_cost").F(lost.Cost)
                    : storage.GetPhrase("LostDuel_free"),
            };
            queue.Add(ScreenType.PopupAlert, alert, () => TryTakeBattle(lost));
        }

        if (userInfo.IsInMapRun)
        {
            var alert = new AlertContext
            {
                Title = storage.GetPhrase("LostAdventure_title"), Description = storage.GetPhrase("LostAdventure_text"),
            };
            queue.Add(ScreenType.PopupAlert, alert, TryTakeAdventure);
        }

        return false;
    }

    /// <summary>
    /// Marks the battle as shown when its popup opens, because the queue may be cleared before that.
    /// </summary>
    private bool TryTakeBattle(LostBattle lost)
    {
        if (userInfo.LostBattle != lost)
        {
            return false;
        }

        userInfo.LostBattle = null;
        return true;
    }

    /// <summary>
    /// Marks the end of the adventure as shown when its popup opens. Until then, the game may be closed again.
    /// </summary>
    private bool TryTakeAdventure()
    {
        var isNew = userInfo.IsInMapRun;
        userInfo.IsInMapRun = false;
        return isNew;
    }
}
