using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Text;

namespace Kesh.Client.App.StartPopups;

/// <summary>
/// Shows how many rating points the player lost because a duel was cut short. This popup doesn't delay the tutorial.
/// </summary>
public sealed class LostDuelQueueAdder(ScreenQueueController queue, UserInfo userInfo, Storage storage) : IScreenQueueAdder
{
    public bool TryEnqueue()
    {
        if (userInfo.LostDuelCost is { } cost)
        {
            userInfo.LostDuelCost = null;
            queue.Add(ScreenType.PopupAlert, new AlertContext
            {
                Title = storage.GetPhrase("LostDuel_title"),
                Description = cost > 0 ? storage.GetPhrase("LostDuel_cost").F(cost) : storage.GetPhrase("LostDuel_free"),
            });
        }

        return false;
    }
}
