using Kesh.Client.Platform.RateUs;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.App.StartPopups;

/// <summary>Asks the player from time to time whether they like the game.</summary>
public sealed class RateUsQueueAdder(ScreenQueueController queue, RateUsController rateUs) : IScreenQueueAdder
{
    public bool TryEnqueue()
    {
        if (!rateUs.CanShow())
        {
            return false;
        }

        queue.Add(ScreenType.PopupLike);
        return true;
    }
}
