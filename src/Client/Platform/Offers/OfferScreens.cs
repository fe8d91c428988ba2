using Kesh.Client.User.Shop;

namespace Kesh.Client.Platform.Offers;

public static class OfferScreens
{
    /// <summary>Returns the type of the window that shows the offer.</summary>
    public static ScreenType GetOfferScreenType(this OfferInfo offer) => offer.OfferStatic switch
    {
        { VisualTypeIsVideo: true } => ScreenType.PopupVideoOffer,
        { VisualTypeIsChain: true } => ScreenType.PopupChainOffer,
        _ => ScreenType.PopupOffer,
    };
}
