using Kesh.Client.Meta.Offers;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;

namespace Kesh.Client.Meta.Home;

/// <content>The widgets for offers and the current event. Only the four most important ones are shown.</content>
public sealed partial class HomeWindow
{
    private const int Slots = 4;

    private readonly List<ReferenceView> _offerWidgetsForAnimation = [];
    private int _lastAnimatedOfferIndex = -1;
    private int _secondsSincePulse;

    private void UpdateOffers()
    {
        _offerWidgetsForAnimation.Clear();
        var (left, right) = (GetContainer(ContainerRole.LeftItems)!, GetContainer(ContainerRole.RightItems)!);
        left.Clear();
        right.Clear();
        var shown = HomeWidget.GetCandidates(userInfo, serverTime.UtcNow).Take(Slots).OrderBy(static widget => widget.FinishTime);
        foreach (var (i, widget) in shown.Index())
        {
            var view = (i % 2 == 0 ? left : right).AddReferenceView();
            widget.Show(view, userInfo, serverTime);
            if (widget.Pulses)
            {
                _offerWidgetsForAnimation.Add(view);
            }
        }
    }

    /// <summary>Called every second. Lets the offers pulse one after the other, with a pause after each.</summary>
    private void PulseOffer()
    {
        _secondsSincePulse++;
        if (_offerWidgetsForAnimation.Count > 0
            && (_lastAnimatedOfferIndex < 0 || _secondsSincePulse >= Storage.OffersSettings.WidgetAnimationCooldown))
        {
            _secondsSincePulse = 0;
            _lastAnimatedOfferIndex = (_lastAnimatedOfferIndex + 1) % _offerWidgetsForAnimation.Count;
            _offerWidgetsForAnimation[_lastAnimatedOfferIndex].SetState(StateRole.Pulse);
        }
    }
}
