using Kesh.Client.Meta.Bank.Chests;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;

namespace Kesh.Client.App.StartPopups;

/// <summary>Points out a special chest that is new in the bank for this player.</summary>
public sealed class NewChestQueueAdder(ScreenQueueController queue, UserInfo userInfo, Storage storage) : IScreenQueueAdder
{
    public bool TryEnqueue()
    {
        if (NewChestWindow.GetChestToShow(storage, userInfo) == null)
        {
            return false;
        }

        queue.Add(ScreenType.NewChestPopup);
        return true;
    }
}
