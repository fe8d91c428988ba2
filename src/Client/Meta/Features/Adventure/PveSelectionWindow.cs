/*
 * Offers decks, modifiers or cards, depending on the type of the context that the window is opened
 * with. DrawOffer generates the choices and Show puts them on screen; a click leads to Choose,
 * which plays an animation, passes the choice to the context and closes the window. New choices
 * for a video or for money both go through RerollWhileOpened, which draws at once but shows the
 * result only after the server's reply. The counters in the player's run data decide through
 * UpdateReroll which of these two ways is offered next.
 */
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Records;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Adventure;
using Kesh.Client.User.Commands;
using Kesh.Core.Events;
using Kesh.Core.Formulas;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.Adventure;

/// <summary>
/// Lets the player choose a deck, a modifier or a card during an adventure run. If they don't like the decks or
/// modifiers offered at the start of the run, they can get other ones up to twice: first by watching a video, then for
/// money.
/// </summary>
[UiScreen(ScreenType.PveSelection)]
public sealed partial class PveSelectionWindow(UserInfo userInfo, AppContext appContext, FormulaManager formulas) : Window
{
    /// <summary>
    /// Used both to play the video and to report it to the server, for modifiers as well as for
    /// decks.
    /// </summary>
    private const string Placement = "adventureDeck";

    private Context _context = null!;
    /// <summary>
    /// Set by the first choice, so that a click on another one during the animation has no effect.
    /// Each opening resets it.
    /// </summary>
    private bool _isChosen;

    /// <summary>Sound that plays when the player pays for new choices.</summary>
    [Authored]
    public AssetLink<SoundActionChainConfig>? BuySound { get; set; }

    private AdventureModeData Run => userInfo.AdventureMode;

    /// <summary>
    /// How often the player has replaced choices of this kind (decks, modifiers or cards) in this run. If no video is
    /// available, this is at least 1, so that the player can pay at once.
    /// </summary>
    private int Rerolls
    {
        // Returns the stored counter unchanged. The minimum of 1 without a video is written by
        // UpdateReroll, so the value is only right after that has run.
        get => _context switch
        {
            DecksContext => Run.RerollDecksCount,
            ModifiersContext => Run.RerollModifiersCount,
            _ => Run.RerollCardsCount,
        };
        // The arms of the switch do the assigning, and the result is discarded. The counters
        // belong to the run, so they outlast the window.
        set => _ = _context switch
        {
            DecksContext => Run.RerollDecksCount = value,
            ModifiersContext => Run.RerollModifiersCount = value,
            _ => Run.RerollCardsCount = value,
        };
    }

    /// <summary>
    /// Whether the player already has something of the offered kind in this run. If so,
    /// UpdateReroll offers no new choices. A deck without cards counts as none.
    /// </summary>
    private bool HasSelection => _context switch
    {
        DecksContext decks => decks.CurrentDeck is { Cards.Count: > 0 },
        ModifiersContext modifiers => modifiers.CurrentModifiers.Count > 0,
        CardsContext cards => cards.CurrentDeck is { Cards.Count: > 0 },
        _ => false,
    };

    protected override void OnOpen(object? context)
    {
        // The context must be one of the records nested in this class, since the kind of choice
        // follows from its type.
        _context = (Context)context!;
        OnAfterClose = _context.OnAfterClose;
        _isChosen = false;
        // The case with existing modifiers has to precede the general one, which then means the
        // first modifier of the run.
        _ = SetState(_context switch
        {
            DecksContext => StateRole.DeckSelection,
            ModifiersContext { CurrentModifiers.Count: > 0 } => StateRole.NextBonusSelection,
            ModifiersContext => StateRole.StartBonusSelection,
            _ => StateRole.CardSelection,
        });
        ShowCurrent();
        SetAmount(TextRole.Price, Storage.AdventureSettings.RerollCost.Data.Money);
        // Exit is bound only for decks and the first modifier. For cards and later modifiers, this
        // method gives the player no way to close the window without choosing.
        if (_context is DecksContext or ModifiersContext { CurrentModifiers.Count: 0 })
        {
            CloseOn(ButtonRole.Exit);
        }

        OnClick(ButtonRole.WatchAd, OnWatchAdClick);
        OnClick(ButtonRole.Pay, OnPayClick);
        DrawOffer()();
        UpdateReroll();
    }

    /// <summary>Draws choices and returns a method that shows them.</summary>
    private Action DrawOffer()
    {
        // The choices are generated here, not in the returned method. That method can therefore
        // run later and still show exactly what was drawn now.
        switch (_context)
        {
            case DecksContext context:
                var decks = context.GenerateDecks();
                return () => Show(ContainerRole.Decks, decks, "Decks", FillDeck, context.OnSelect);
            case ModifiersContext context:
                var modifiers = context.GenerateModifiers();
                return () => Show(ContainerRole.Bonuses, modifiers, "Modifiers", FillModifier, context.OnSelect);
            case CardsContext context:
                var cards = context.GenerateCards();
                return () => Show(ContainerRole.Cards, cards, "Cards", FillCard, context.OnSelect);
            default:
                throw new InvalidOperationException($"{_context} has no choices");
        }
    }

    private void Show<T>(ContainerRole role, List<T> offer, string what, Action<ReferenceView, T> fill, Action<T> onSelect)
    {
        GetContainer(role)!.FillWithItems(offer, (view, item) =>
        {
            fill(view, item);
            _ = view.SetState(StateRole.Inactive);
            view.OnClick(ButtonRole.Select, () => Choose(view, () => onSelect(item)).Forget("#ui# A choice of the adventure"));
        });
        // With nothing to choose from, the window closes without calling onSelect, so that the
        // player isn't stuck in it.
        if (offer.Count == 0)
        {
            Log.Error($"{what} not found...");
            CloseSelf();
        }
    }

    private void FillDeck(ReferenceView view, DeckInfo deck) => view.GetContainer(ContainerRole.Cards)!.FillWithItems(deck.Cards, (tile, card) =>
    {
        var record = card.Card!;
        record.FillView(tile, avatarSq: true);
        record.AddLevelInfo(tile, card, userInfo.Gold.Value);
        tile.OnClick(ButtonRole.Select, () => ScreenType.CardPopup.Open(
            new CardWindowContext { CardInfo = card, FullMode = true, RotateOverCards = true, DisableSelection = true }));
        // An upgrade changes what the tile has to show about the level. The tiles of other cards
        // ignore the event, and the subscription ends when the tile is no longer shown.
        tile.WhileShown.Add(Streams.Subscribe<CardUpgradeData>(UiEvent.UpgradeCard, data =>
        {
            if (data.CardInfo == card)
            {
                record.AddLevelInfo(tile, card, userInfo.Gold.Value);
            }
        }));
    });

    private static void FillModifier(ReferenceView view, ModifierData modifier)
    {
        view.SetText(TextRole.Title, modifier.Modifier.Title);
        view.SetText(TextRole.Description, modifier.GetDescription());
        view.SetImage(ImageRole.Icon, modifier.Icon);
    }

    private void FillCard(ReferenceView view, CardInfo card)
    {
        var tile = view.GetInnerRef(InnerRefRole.Card)!;
        var record = card.Card!;
        record.FillView(tile, avatarSq: false);
        _ = tile.SetState(StateRole.ShowLevel);
        _ = tile.SetState(StateRole.ProgressDisabled);
        // The index starts at 0, so a card with index 0 is shown as level 1. DescribeUse below
        // takes the index itself.
        tile.SetText(TextRole.Level, card.LevelIndex + 1);
        tile.OnClick(ButtonRole.Select, () => ShowSimpleCardPopup(card));
        view.SetText(TextRole.Title, record.Title);
        view.SetText(TextRole.Description, record.DescribeUse(card.LevelIndex, formulas));
    }

    private static void ShowSimpleCardPopup(CardInfo card) => ScreenType.CardPopup.Open(new CardWindowContext { CardInfo = card });

    /// <summary>Shows the cards or modifiers that the player already has in this run.</summary>
    private void ShowCurrent()
    {
        // At most one of the casts succeeds. For modifiers both give null, and the card container
        // is filled with an empty list. Both containers are filled for every kind of context, so
        // neither keeps contents from an earlier one.
        var deck = (_context as DecksContext)?.CurrentDeck ?? (_context as CardsContext)?.CurrentDeck;
        GetContainer(ContainerRole.PlayerCards)!.FillWithItems(deck?.Cards ?? [], (tile, card) =>
        {
            card.Card!.FillView(tile, avatarSq: false);
            tile.SetText(TextRole.Level, card.LevelIndex + 1);
            tile.OnClick(ButtonRole.Select, () => ShowSimpleCardPopup(card));
        });
        GetContainer(ContainerRole.ActiveBonuses)!.FillWithModifiers((_context as ModifiersContext)?.CurrentModifiers ?? []);
    }

    private async Task Choose(ReferenceView view, Action onSelect)
    {
        if (_isChosen)
        {
            return;
        }

        _isChosen = true;
        var closed = Closed;
        // Input is locked only during the animation. The using block releases it even if the
        // animation fails.
        using (LockInput())
        {
            await view.SetState(StateRole.Active);
        }

        // The window may have been closed during the animation, in which case nothing is chosen.
        // Otherwise, the choice is passed on before closing, so it has been handled when
        // OnAfterClose is called.
        if (!closed.IsCancellationRequested)
        {
            onSelect();
            CloseSelf();
        }
    }

    private void UpdateReroll()
    {
        // OnPayClick disables this button, so it has to be enabled again before a price is shown.
        GetButton(ButtonRole.Pay)!.Interactable = true;
        // Hidden is the starting point. The code below replaces it only if there is something to
        // offer.
        _ = SetState(StateRole.HidePrice);
        if (!appContext.IsAdAvail.Value)
        {
            // This writes to the run's counter. Once a video was unavailable, the free step is
            // skipped for the rest of the run, even if a video becomes available later.
            Rerolls = int.Max(1, Rerolls);
        }

        if (HasSelection)
        {
            return;
        }

        // A counter of 0 offers the video, and 1 offers payment if the player has enough money.
        // From 2 on, the price stays hidden.
        if (Rerolls <= 0)
        {
            _ = SetState(StateRole.PriceVideoAd);
        }
        else if (Rerolls == 1 && userInfo.IsMoneyEnough(Storage.AdventureSettings.RerollCost))
        {
            _ = SetState(StateRole.PriceMoney);
        }
    }

    private void OnWatchAdClick() => AdUtils.PlayVideo(Placement, OnAdWatched);

    private void OnAdWatched(VideoAdResult result)
    {
        PopupAlertWindow.ShowVideoErrorNotificationIfNeeded(result, Storage);
        // The server is told about every result, but only a rewarded video brings new choices.
        var command = new VideoViewedCommand(Placement, (int)result);
        if (result == VideoAdResult.Rewarded)
        {
            command.OnSuccess = RerollWhileOpened();
        }

        command.Send();
    }

    private void OnPayClick()
    {
        var cost = Storage.AdventureSettings.RerollCost;
        // The player's money may have changed since the button was shown, so it is checked again.
        if (!userInfo.IsMoneyEnough(cost))
        {
            return;
        }

        // Prevents a second payment while the reply is pending. UpdateReroll enables the button
        // again.
        GetButton(ButtonRole.Pay)!.Interactable = false;
        if (BuySound?.Asset is { } sound)
        {
            Streams.Raise(SoundEvent.ExecuteChain, sound, (object)this);
        }

        // The money is deducted locally right away, without waiting for the reply.
        userInfo.SpendMoney(new MoneyCount(cost.Data));
        new AdventureDeckRerollCommand { OnSuccess = RerollWhileOpened() }.Send();
    }

    /// <summary>
    /// Draws new choices, for which the player has just paid. Returns a handler that shows them when the server's reply
    /// comes. If the window was closed before that, they wait for the player's next run.
    /// </summary>
    private Action<Core.Amf3.Amf> RerollWhileOpened()
    {
        // Both values are taken when this method is called, before the command is sent. The
        // handler only checks the token and shows the finished draw.
        var (closed, show) = (Closed, DrawOffer());
        return _ =>
        {
            if (!closed.IsCancellationRequested)
            {
                // Has to come before UpdateReroll, which reads the counter. After a video it goes
                // from 0 to 1 and payment is offered; after a payment it goes from 1 to 2 and the
                // offer ends.
                Rerolls++;
                show();
                UpdateReroll();
            }
        };
    }
}
