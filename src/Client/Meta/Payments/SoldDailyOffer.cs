using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Payments;

/// <summary>Closes windows that sell a daily offer when the offer ends.</summary>
public static class SoldDailyOffer
{
    /// <summary>
    /// Closes the window, and the question about missing money above it, when the player can no longer buy the offer.
    /// </summary>
    /// <inheritdoc cref="UserInfo.FollowDailyOffer"/>
    public static IDisposable CloseWithDailyOffer(this Window window, UserInfo user, int offerId, int slot, Bonus? shown) =>
        user.FollowDailyOffer(offerId, slot, shown, () =>
        {
            ScreenType.PopupNotEnoughResources.Close();
            window.CloseSelf();
        });
}
