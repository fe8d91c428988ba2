using System.Globalization;
using Kesh.Client.Foundation;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Shop;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Platform.Offers;

/// <summary>
/// Requests the player's offers again, for example when one has ended, and opens a new one above the home screen.
/// </summary>
public sealed class OffersController(
    UserInfo userInfo, AppContext appContext, ScreenQueueController screenQueueController, ServerTime serverTime)
    : IInitializable, ITickable, IDisposable
{
    private static readonly TimeSpan Margin = TimeSpan.FromSeconds(1);

    private readonly List<int> _savedActiveOffersList = [];
    private readonly CompositeDisposable _disposable = [];

    /// <summary>
    /// Earliest time at which an offer ends, as of the last request for offers; null if there is none or the time has
    /// passed.
    /// </summary>
    private DateTime? _nextEnd;

    private int _lastUpdatedRating;

    public void Initialize()
    {
        ScheduleOffersUpdate();
        Streams.AddRange(
            _disposable,
            Streams.Subscribe<int>(SyncEvent.OfferExpired, OnOfferExpired),
            userInfo.RatingMax.Subscribe(OnRatingChanged));
    }

    public void Tick()
    {
        if (_nextEnd is { } end && serverTime.UtcNow - end >= Margin)
        {
            _nextEnd = null;
            if (appContext.AppPhase.Value == AppPhase.Base)
            {
                UpdateOffers();
            }
        }
    }

    public void Dispose() => _disposable.Dispose();

    public void UpdateOffers()
    {
        _savedActiveOffersList.Clear();
        _savedActiveOffersList.AddRange(userInfo.GetOrderedOffers(popupSorting: false).Select(static offer => offer.OfferId));
        new GetCurrentOffersCommand
        {
            OnSuccess = reply =>
            {
                // Ignore a reply that arrives after the game has reloaded.
                if (_disposable.IsDisposed || !reply.ContainsKey("data") || !reply["data"].ContainsKey("offers"))
                {
                    return;
                }

                userInfo.UpdateOffers(reply["data"]["offers"]);
                ScheduleOffersUpdate();
                if (appContext.AppPhase.Value == AppPhase.Base)
                {
                    ShowOffersChain(userInfo.GetOrderedOffers(popupSorting: true)
                        .FindAll(offer => !_savedActiveOffersList.Contains(offer.OfferId)));
                }
            },
        }.Send();
    }

    /// <summary>Queues the window of the first offer that can be shown.</summary>
    public void ShowOffersChain(List<OfferInfo> offers)
    {
        if (offers.Find(offer => CanShowOffer(offer, withEvent: false)) is { } first)
        {
            screenQueueController.Add(first.GetOfferScreenType(), first, () => CanShowOffer(first, withEvent: true));
        }
    }

    /// <param name="withEvent">Whether to report to the server that the offer opened by itself.</param>
    public bool CanShowOffer(OfferInfo offer, bool withEvent)
    {
        if (offer is AdOfferInfo { OfferStatic.VisualTypeIsVideo: true } video
            && (video.NextAdAvailableTime() > serverTime.UtcNow || !appContext.IsAdAvail.Value))
        {
            return false;
        }

        if (withEvent)
        {
            new ClientUserEventCommand("offer", offer.OfferId.ToString(CultureInfo.InvariantCulture), "autoopen").Send();
        }

        return true;
    }

    private void ScheduleOffersUpdate()
    {
        var now = serverTime.UtcNow;
        _nextEnd = userInfo.Offers.Values.Select(static offer => offer.FinishTime).Where(end => end > now)
            .Select(static end => (DateTime?)end).Min();
    }

    private void OnRatingChanged(int rating)
    {
        if (rating != _lastUpdatedRating)
        {
            _lastUpdatedRating = rating;
            UpdateOffers();
        }
    }

    private void OnOfferExpired(int offerId)
    {
        if (userInfo.Offers.TryGetValue(offerId, out var offer))
        {
            offer.FinishTime = serverTime.UtcNow - Margin;
            Streams.Raise(UiEvent.OffersUpdated);
        }
    }
}
