using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Shop;
using Kesh.Client.Battle.View;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Shows a player's hand of cards. The cards fly in from a pile and back to it. Cards that don't fit into the hand stay
/// in the pile, which shows their number.
/// </summary>
public sealed partial class DeckWidget(BattleContext battleContext, Storage storage, BattlegroundView ground, Camera camera) : IDeckWidget
{
    private const float DealSeconds = 0.1f;
    private const float FoldSeconds = 0.2f;
    private const float RestSeconds = 0.5f;
    private const float LabelSeconds = 1.5f;

    /// <summary>Size of a card on the pile; 1 is its size in the hand.</summary>
    private const float PileScale = 0.64f;

    private const float LabelRise = 150f;

    /// <summary>
    /// The view of each card, by <see cref="ShopCard.UniqId"/>. Views are kept, because cards on the field may return
    /// to the hand.
    /// </summary>
    private readonly Dictionary<int, ReferenceView> _views = [];

    private IReadOnlyList<ShopCard> _shopCards = [];
    private Action<ReferenceView, Cards, ShopCard>? _onCreate;
    private ContainerView _cards = null!;
    private AlphaGroup _panel = null!;

    /// <summary>
    /// Picture of the card that flies between the pile and the hand. Its position is relative to the pile.
    /// </summary>
    private Image _preview = null!;
    private Image _previewAvatar = null!;
    private Image _previewLevel = null!;
    private Task _deals = Task.CompletedTask;

    /// <summary>Card that is flying from the hand to the pile; null if there is none.</summary>
    private ReferenceView? _flyingBack;
    private int _waiting;
    private int _leaving;

    /// <summary>
    /// Number of requests to fold the hand that are waiting for earlier animations. Meanwhile, the hand may show cards
    /// that the player no longer has.
    /// </summary>
    private int _folds;

    /// <summary>
    /// Cancelled when the hand is reset. Get its token before you await something, and check it afterwards.
    /// </summary>
    private CancellationTokenSource _reset = new();

    /// <summary>Whether the hand has been dealt. False again as soon as it starts to fold.</summary>
    public bool CardPanelShown { get; private set; }

    /// <summary>The view that shows the hand; null if no window does.</summary>
    public ReferenceView? View { get; private set; }

    /// <param name="onCreate">Called once for the view of each card.</param>
    /// <param name="shopCards">The player's own list of cards, not a copy, so that the hand sees its changes.</param>
    public void Init(ReferenceView view, Action<ReferenceView, Cards, ShopCard>? onCreate, IReadOnlyList<ShopCard> shopCards)
    {
        Reset();
        (View, _onCreate, _shopCards) = (view, onCreate, shopCards);
        _cards = view.GetContainer(ContainerRole.Cards)!;
        _preview = view.GetImage(ImageRole.Background)!;
        _previewAvatar = view.GetImage(ImageRole.Preview)!;
        _previewLevel = view.GetImage(ImageRole.Rarity)!;
        _preview.Node.ActiveSelf = false;
        _panel = view.GetObject(ObjectRole.Panel)!.GetOrAdd<AlphaGroup>();
        _panel.Node.GetOrAdd<TappedAsOne>();
        ShowPanel(false);
        InitMovable(view.GetInnerRef(InnerRefRole.MovableCard)!);
    }

    public void Reset()
    {
        _reset.Cancel();
        _reset = new CancellationTokenSource();
        (_deals, _flyingBack, _waiting, _leaving, _folds, CardPanelShown) = (Task.CompletedTask, null, 0, 0, 0, false);
        var isGone = View is not { IsDestroyed: false };
        if (isGone)
        {
            View = null;
            _views.Clear();
            return;
        }

        ResetMovableRect();
        EndPreview();
        foreach (var view in _views.Values)
        {
            TweenRunner.Current.Kill(view);
            view.Node.Destroy();
        }

        _views.Clear();
        _cards.Instances.Clear();
        View = null;
    }

    /// <summary>Deals the hand, one card after the other.</summary>
    /// <param name="onViewCreate">Sets the look of each card.</param>
    public Task ShowCardPanel(Action<ReferenceView>? onViewCreate = null) => _deals = After(_deals, () => Deal(onViewCreate));

    /// <summary>
    /// Folds the hand, so that its cards fly back to the pile. If the hand is still being dealt, no further cards are
    /// dealt.
    /// </summary>
    public Task HideCardPanel()
    {
        _folds++;
        return _deals = After(_deals, Fold);
    }

    public void SetCardsState(StateRole state)
    {
        foreach (var item in _cards.Instances)
        {
            item.Get<ReferenceView>()!.SetState(state);
        }
    }

    public ReferenceView? GetCardView(ShopCard shopCard)
    {
        if (View == null)
        {
            return null;
        }

        if (!_views.TryGetValue(shopCard.UniqId, out var view))
        {
            view = _cards.AddReferenceView();
            _cards.Remove(view.Node, withDestroy: true);
            view.CustomData = shopCard;
            _views[shopCard.UniqId] = view;
            var card = storage.Cards[shopCard.CardId];
            card.FillView(view, avatarSq: false);
            view.SetText(TextRole.Level, shopCard.LevelIndex + 1);
            _onCreate?.Invoke(view, card, shopCard);
        }

        return view;
    }

    /// <summary>
    /// Removes a card that was placed on the field. The next card flies in from the pile, unless the hand is being
    /// folded.
    /// </summary>
    public void HideCardAndEmitNext(ReferenceView? cardView)
    {
        if (View != null && cardView != null)
        {
            _leaving++;
            _deals = After(_deals, () => Replace(cardView));
            _deals.Forget("#DeckWidget# Bringing the next card");
        }
    }

    private async Task After(Task before, Func<Task> step)
    {
        var reset = _reset.Token;

        // Ignore errors of earlier steps here, because their callers have already received them.
        await before.ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.SuppressThrowing);
        if (!reset.IsCancellationRequested && View != null)
        {
            await step();
        }
    }

    private async Task Deal(Action<ReferenceView>? onViewCreate)
    {
        UpdateExtraCardsCount();
        if (CardPanelShown)
        {
            return;
        }

        var reset = _reset.Token;
        foreach (var left in _cards.Instances.ToArray())
        {
            _cards.Remove(left, withDestroy: true);
        }

        ShowPanel(true);
        foreach (var card in _shopCards.Take(int.Max(1, battleContext.Rules.BattleShopLimit)).ToArray())
        {
            if (_folds > 0)
            {
                break;
            }

            await FlyIn(card, onViewCreate);
            if (reset.IsCancellationRequested)
            {
                return;
            }
        }

        CardPanelShown = true;
        CheckCount("ShowCardPanel: ");
    }

    private async Task Fold()
    {
        _folds--;
        if (!CardPanelShown)
        {
            return;
        }

        var reset = _reset.Token;
        CardPanelShown = false;
        foreach (var item in GetNewestFirst().ToArray())
        {
            await FlyBack(item.Get<ReferenceView>()!);
            if (reset.IsCancellationRequested)
            {
                return;
            }
        }

        await FadePanel();
    }

    private async Task Replace(ReferenceView cardView)
    {
        var reset = _reset.Token;
        if (!IsOwned(cardView))
        {
            await Narrow(cardView, DealSeconds);
        }

        if (reset.IsCancellationRequested)
        {
            return;
        }

        _leaving--;
        if (IsOwned(cardView))
        {
            // A quick player has taken the unit off the field again before its card has left the hand.
            return;
        }

        TakeOut(cardView);
        if (CardPanelShown && _folds == 0 && _shopCards.FirstOrDefault(card => !IsShown(card)) is { } next
            && _shopCards.Count(IsShown) < battleContext.Rules.BattleShopLimit)
        {
            await FlyIn(next, static view => view.SetState(StateRole.Unlocked));
        }
        else
        {
            UpdateExtraCardsCount();
        }
    }

    /// <summary>
    /// Returns the cards of the hand in the order of their places. The newest card is beside the pile.
    /// </summary>
    private IEnumerable<Node> GetNewestFirst() => _cards.Root.Children.Where(_cards.Instances.Contains);

    /// <summary>Moves the newest other card to the pile if a returned card makes the hand too large.</summary>
    private async Task PushExtraCardIfNeed(ReferenceView returned)
    {
        if (CardPanelShown && _folds == 0 && _shopCards.Count(IsShown) > battleContext.Rules.BattleShopLimit
            && GetNewestFirst().Select(static item => item.Get<ReferenceView>()!).FirstOrDefault(view => view != returned && IsOwned(view)) is { } newest)
        {
            await FlyBack(newest);
        }
    }

    /// <summary>Whether the player still has the card. If not, it is on the field and will leave the hand.</summary>
    private bool IsOwned(ReferenceView view) => _shopCards.Contains((ShopCard)view.CustomData!);

    /// <summary>Whether the card is in the hand and stays there.</summary>
    private bool IsShown(ShopCard card) =>
        _views.TryGetValue(card.UniqId, out var view) && view != _flyingBack && _cards.Instances.Contains(view.Node);

    private void PutIn(ReferenceView view)
    {
        if (!_cards.Instances.Contains(view.Node))
        {
            _cards.Restore(view.Node);
        }
    }

    private void TakeOut(ReferenceView view)
    {
        _cards.Remove(view.Node, withDestroy: true);
        UpdateExtraCardsCount();
    }

    private async Task FlyIn(ShopCard shopCard, Action<ReferenceView>? onViewCreate)
    {
        var reset = _reset.Token;
        var view = GetCardView(shopCard)!;
        var width = FullWidth(view);
        PutIn(view);
        view.Node.MoveToFirst();
        _ = view.SetState(StateRole.Invisible);
        onViewCreate?.Invoke(view);
        UpdateExtraCardsCount();

        // Find out where the card will be when the others have made room for it.
        SetWidth(view, width);
        _cards.Rect!.RebuildLayout();
        var place = view.Node.WorldPosition;
        SetWidth(view, 0f);
        BeginPreview(view);
        _preview.Node.Rect!.AnchoredPosition = System.Numerics.Vector2.Zero;
        await Task.WhenAll(
            WidthTo(view, width, DealSeconds).Finished,
            ScalePreview(from: PileScale, to: 1f, DealSeconds).Finished,
            Tween.To(() => _preview.Node.WorldPosition, value => _preview.Node.WorldPosition = value, place, DealSeconds)
                .SetTarget(_preview).Finished);
        if (!reset.IsCancellationRequested)
        {
            EndPreview();
            _ = view.SetState(StateRole.Visible);
        }
    }

    private async Task FlyBack(ReferenceView view)
    {
        var reset = _reset.Token;

        // Show the pile now, because it may have been empty and hidden.
        _flyingBack = view;
        UpdateExtraCardsCount();
        BeginPreview(view);
        _preview.Node.WorldPosition = view.Node.WorldPosition;
        var rect = _preview.Node.Rect!;
        await Task.WhenAll(
            Narrow(view, FoldSeconds),
            ScalePreview(from: 1f, to: PileScale, FoldSeconds).Finished,
            Tween.To(() => rect.AnchoredPosition, value => rect.AnchoredPosition = value, System.Numerics.Vector2.Zero, FoldSeconds)
                .SetTarget(_preview).Finished);
        if (!reset.IsCancellationRequested)
        {
            EndPreview();
            _flyingBack = null;
            TakeOut(view);
        }
    }

    private async Task Narrow(ReferenceView view, float seconds)
    {
        var reset = _reset.Token;
        _ = view.SetState(StateRole.Invisible);
        await WidthTo(view, 0f, seconds).Finished;
        if (!reset.IsCancellationRequested)
        {
            SetWidth(view, FullWidth(view));
        }
    }

    private void BeginPreview(ReferenceView view)
    {
        _preview.Sprite = view.GetImage(ImageRole.Background)!.Sprite;
        _previewAvatar.Sprite = view.GetImage(ImageRole.Avatar)!.Sprite;
        _previewLevel.Sprite = view.GetImage(ImageRole.Rarity)!.Sprite;
        View!.SetText(TextRole.Level, ((ShopCard)view.CustomData!).LevelIndex + 1);
        _preview.Node.ActiveSelf = true;
    }

    private Tween ScalePreview(float from, float to, float seconds)
    {
        _preview.Node.LocalScale = new System.Numerics.Vector2(from);
        return Tween.To(() => _preview.Node.LocalScale.X, value => _preview.Node.LocalScale = new System.Numerics.Vector2(value), to, seconds)
            .SetTarget(_preview);
    }

    private void EndPreview()
    {
        TweenRunner.Current.Kill(_preview);
        _preview.Node.ActiveSelf = false;
        _preview.Node.Rect!.AnchoredPosition = System.Numerics.Vector2.Zero;
    }

    private static float FullWidth(ReferenceView view) => view.GetButton(ButtonRole.Select)!.Button.Node.Rect!.Size.X;

    private static void SetWidth(ReferenceView view, float width)
    {
        view.Rect.Size = view.Rect.Size with { X = width };
        view.Rect.MarkForLayout();
    }

    private static Tween WidthTo(ReferenceView view, float width, float seconds)
    {
        TweenRunner.Current.Kill(view);
        return Tween.To(() => view.Rect.Size.X, value => SetWidth(view, value), width, seconds).SetTarget(view);
    }

    private void ShowPanel(bool isShown)
    {
        TweenRunner.Current.Kill(_panel);
        _panel.Alpha = 0f;
        (_panel.Interactable, _panel.BlocksTouches) = (isShown, isShown);
        if (isShown)
        {
            Tween.To(() => _panel.Alpha, value => _panel.Alpha = value, 1f, DealSeconds).SetTarget(_panel);
        }
    }

    private async Task FadePanel()
    {
        var reset = _reset.Token;
        await Core.Time.Waits.WaitSeconds(RestSeconds);
        if (reset.IsCancellationRequested)
        {
            return;
        }

        await Tween.To(() => _panel.Alpha, value => _panel.Alpha = value, 0f, DealSeconds).SetTarget(_panel).Finished;
        if (!reset.IsCancellationRequested)
        {
            ShowPanel(false);
        }
    }

    /// <summary>
    /// Updates the number of cards in the pile. A card that is still flying there already counts. The pile is hidden
    /// while there are no cards beside it, because it would look like a card that was forgotten.
    /// </summary>
    private void UpdateExtraCardsCount()
    {
        Fade(View!.GetObject(ObjectRole.Decor)!, _cards.Instances.Count > 0);
        var waiting = _shopCards.Count(card => !IsShown(card));
        CheckCount();
        if (waiting == _waiting)
        {
            return;
        }

        View.SetText(TextRole.Count, waiting > 0 ? $"+{waiting}" : $"{waiting}");
        Fade(View.GetObject(ObjectRole.Container)!, waiting > 0);
        if (waiting > _waiting && CardPanelShown)
        {
            ShowMore(waiting - _waiting);
        }

        _waiting = waiting;
    }

    private static void Fade(Node node, bool isShown)
    {
        var group = node.GetOrAdd<AlphaGroup>();
        TweenRunner.Current.Kill(group);
        Tween.To(() => group.Alpha, value => group.Alpha = value, isShown ? 1f : 0f, DealSeconds).SetTarget(group);
    }

    /// <summary>
    /// Logs an error if the hand shows more cards than the player has. Cards that are about to leave don't count.
    /// </summary>
    private void CheckCount(string when = "")
    {
        // A hand that is being folded, or that remains at the end of the battle, may still show cards that the player
        // no longer has.
        if (CardPanelShown && _folds == 0 && battleContext.BattlePhase.Value != BattlePhase.BattleFinished
            && _cards.Instances.Count - _leaving > _shopCards.Count)
        {
            Log.Error($"#DeckWidget# {when}_cards.Instances.Count({_cards.Instances.Count}) > _shopCards.Count({_shopCards.Count})");
        }
    }

    /// <summary>Makes the pile glow and shows the number of added cards in a label that floats upwards.</summary>
    private void ShowMore(int count)
    {
        if (View!.GetImage(ImageRole.EffectGlow) is { } glow)
        {
            TweenRunner.Current.Kill(glow);
            glow.Color = Rgba.White with { A = 0 };
            Tween.To(() => glow.Color, value => glow.Color = value, Rgba.White, DealSeconds * 2f).SetLoops(2, yoyo: true).SetTarget(glow);
        }

        var label = View.GetContainer(ContainerRole.Money)!.AddReferenceView();
        label.SetText(TextRole.Count, $"+{count}");
        var group = label.Node.GetOrAdd<AlphaGroup>();
        (group.Alpha, label.Rect.AnchoredPosition) = (1f, System.Numerics.Vector2.Zero);
        Tween.To(() => group.Alpha, value => group.Alpha = value, 0f, LabelSeconds).SetTarget(label).OnComplete(() => label.Node.ActiveSelf = false);
        Tween.To(
            () => label.Rect.AnchoredPosition, value => label.Rect.AnchoredPosition = value,
            new System.Numerics.Vector2(0f, LabelRise), LabelSeconds).SetTarget(label);
    }
}
