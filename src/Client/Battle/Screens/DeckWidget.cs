using System.Numerics;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Shop;
using Kesh.Client.Battle.View;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Core.Time;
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

    /// <summary>
    /// Views of the cards that are in the hand and stay there. A card that is leaving isn't in this set, but the
    /// container still shows it. It goes to the pile if the player still has it, otherwise to the field.
    /// </summary>
    private readonly HashSet<ReferenceView> _hand = [];

    private IReadOnlyList<ShopCard> _shopCards = [];
    private Action<ReferenceView, Cards, ShopCard>? _onCreate;
    private ContainerView _cards = null!;
    private AlphaGroup _panel = null!;

    /// <summary>
    /// Picture of the card that flies between the pile and the hand. Its position is relative to the pile.
    /// </summary>
    private Image _preview = null!;

    /// <summary>The latest card that <see cref="_preview"/> has shown.</summary>
    private ReferenceView? _previewed;

    /// <summary>The latest animation of the hand. Each begins when the previous one is over.</summary>
    private Task _latest = Task.CompletedTask;

    /// <summary>The latest request to fold the hand.</summary>
    private Task _fold = Task.CompletedTask;

    /// <summary>Number of cards in the pile, as last shown.</summary>
    private int _waiting;
    private bool _isDealt;

    /// <summary>
    /// Cancelled when the hand is reset. The queued animations pass its token to whatever they wait for, so that they
    /// end then, too.
    /// </summary>
    private CancellationTokenSource _reset = new();

    /// <summary>Whether the hand has been dealt. False again as soon as it is to be folded.</summary>
    public bool CardPanelShown => _isDealt && !IsFolding;

    /// <summary>
    /// Whether the hand is being folded, or will be after earlier animations. Meanwhile, it may show cards that the
    /// player no longer has.
    /// </summary>
    public bool IsFolding => !_fold.IsCompleted;

    /// <summary>The view that shows the hand; null if no window does.</summary>
    public ReferenceView? View { get; private set; }

    /// <summary>Maximum number of cards in the hand.</summary>
    private int Limit => int.Max(1, battleContext.Rules.BattleShopLimit);

    /// <param name="onCreate">Called once for the view of each card.</param>
    /// <param name="shopCards">The player's own list of cards, not a copy, so that the hand sees its changes.</param>
    public void Init(ReferenceView view, Action<ReferenceView, Cards, ShopCard>? onCreate, IReadOnlyList<ShopCard> shopCards)
    {
        Reset();
        (View, _onCreate, _shopCards) = (view, onCreate, shopCards);
        _cards = view.GetContainer(ContainerRole.Cards)!;
        _preview = view.GetImage(ImageRole.Background)!;
        _preview.Node.ActiveSelf = false;
        _panel = view.GetObject(ObjectRole.Panel)!.GetOrAdd<AlphaGroup>();
        _panel.Node.GetOrAdd<TappedAsOne>();
        ShowPanel(false);
        InitMovable(view.GetInnerRef(InnerRefRole.MovableCard)!);
    }

    public void Reset()
    {
        if (View == null)
        {
            return;
        }

        // Code that waits for the movable card continues now and may start other animations, so end those afterwards.
        ResetMovableRect();
        _reset.Cancel();
        _reset = new CancellationTokenSource();
        EndPreview();
        foreach (var view in _views.Values)
        {
            view.Node.Destroy();
        }

        _views.Clear();
        _hand.Clear();
        _cards.Instances.Clear();
        (View, _isDealt, _waiting) = (null, false, 0);
    }

    /// <summary>Deals the hand, one card after the other.</summary>
    /// <param name="onViewCreate">Sets the look of each card.</param>
    public Task ShowCardPanel(Action<ReferenceView>? onViewCreate = null) => Enqueue(() => Deal(onViewCreate));

    /// <summary>
    /// Folds the hand, so that its cards fly back to the pile. If the hand is still being dealt, no further cards are
    /// dealt.
    /// </summary>
    public Task HideCardPanel() => _fold = Enqueue(Fold);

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
            _hand.Remove(cardView);
            Enqueue(() => Replace(cardView)).Forget("#DeckWidget# Bringing the next card");
        }
    }

    /// <summary>Starts an animation when all earlier ones are over. Cancelled if the hand is reset.</summary>
    private Task Enqueue(Func<Task> play)
    {
        return _latest = After(_latest, _reset.Token);

        async Task After(Task earlier, CancellationToken reset)
        {
            // Ignore errors of earlier animations here, because their callers have already received them.
            await earlier.ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.SuppressThrowing);
            reset.ThrowIfCancellationRequested();
            await play();
        }
    }

    private async Task Deal(Action<ReferenceView>? onViewCreate)
    {
        // If the player has got other cards meanwhile, deal those instead.
        _isDealt &= _hand.All(view => _shopCards.Contains((ShopCard)view.CustomData!));
        UpdateExtraCardsCount();
        if (_isDealt)
        {
            return;
        }

        _hand.Clear();
        foreach (var left in _cards.Instances.ToArray())
        {
            _cards.Remove(left, withDestroy: true);
        }

        ShowPanel(true);
        while (FindNext() is { } next)
        {
            await FlyIn(next, onViewCreate);
        }

        _isDealt = true;
        CheckCount("ShowCardPanel: ");
    }

    private async Task Fold()
    {
        if (!_isDealt)
        {
            return;
        }

        _isDealt = false;
        while (GetNewestFirst().FirstOrDefault() is { } newest)
        {
            // A card that the partner has just placed may still be flying to the field.
            await (_hand.Contains(newest) ? FlyBack(newest) : Leave(newest, FoldSeconds));
        }

        await Waits.WaitSeconds(RestSeconds, _reset.Token);
        await Finish(Tween.To(() => _panel.Alpha, value => _panel.Alpha = value, 0f, DealSeconds).SetTarget(_panel));
        ShowPanel(false);
    }

    private async Task Replace(ReferenceView placed)
    {
        // A quick player may have taken the unit off the field again before its card has left the hand.
        if (!_hand.Contains(placed))
        {
            await Leave(placed, DealSeconds);
        }

        if (CardPanelShown && FindNext() is { } next)
        {
            await FlyIn(next, static view => view.SetState(StateRole.Unlocked));
        }
    }

    /// <summary>
    /// Returns the card that moves from the pile into the hand next. Returns null if there is no card or no room, or if
    /// the hand is about to be folded.
    /// </summary>
    private ShopCard? FindNext() => IsFolding || _cards.Instances.Count >= Limit ? null : _shopCards.FirstOrDefault(card => !IsInHand(card));

    /// <summary>
    /// Returns the visible cards in the order of their places. The newest card is beside the pile.
    /// </summary>
    private IEnumerable<ReferenceView> GetNewestFirst() =>
        _cards.Root.Children.Where(_cards.Instances.Contains).Select(static item => item.Get<ReferenceView>()!);

    /// <summary>Moves the newest other card to the pile if a returned card makes the hand too large.</summary>
    private async Task PushExtraCardIfNeed(ReferenceView returned)
    {
        if (CardPanelShown && _hand.Count > Limit
            && GetNewestFirst().FirstOrDefault(view => view != returned && _hand.Contains(view)) is { } newest)
        {
            await FlyBack(newest);
        }
    }

    private bool IsInHand(ShopCard card) => _views.TryGetValue(card.UniqId, out var view) && _hand.Contains(view);

    /// <summary>Puts a card into the hand. If it isn't visible there yet, it has no width at first.</summary>
    private void PutIn(ReferenceView view)
    {
        _hand.Add(view);
        if (!_cards.Instances.Contains(view.Node))
        {
            _cards.Restore(view.Node);
            SetWidth(view, 0f);
        }
    }

    private async Task FlyIn(ShopCard shopCard, Action<ReferenceView>? onViewCreate)
    {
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
        _preview.Node.Rect!.AnchoredPosition = Vector2.Zero;
        await Finish(
            WidthTo(view, width, DealSeconds),
            ScalePreview(from: PileScale, to: 1f, DealSeconds),
            Tween.To(() => _preview.Node.WorldPosition, value => _preview.Node.WorldPosition = value, place, DealSeconds).SetTarget(_preview));
        if (_preview.Node.ActiveSelf)
        {
            // Otherwise, the player has already taken the card and would see it twice.
            _ = view.SetState(StateRole.Visible);
        }

        EndPreview();
    }

    private async Task FlyBack(ReferenceView view)
    {
        // Show the pile now, because it may have been empty and hidden.
        _hand.Remove(view);
        UpdateExtraCardsCount();
        BeginPreview(view);
        _preview.Node.WorldPosition = view.Node.WorldPosition;
        var rect = _preview.Node.Rect!;
        await Task.WhenAll(
            Leave(view, FoldSeconds),
            Finish(
                ScalePreview(from: 1f, to: PileScale, FoldSeconds),
                Tween.To(() => rect.AnchoredPosition, value => rect.AnchoredPosition = value, Vector2.Zero, FoldSeconds).SetTarget(_preview)));
        EndPreview();
    }

    /// <summary>
    /// Hides a card that is no longer in the hand, and lets the others close the gap. The card stays if it returns
    /// meanwhile.
    /// </summary>
    private async Task Leave(ReferenceView view, float seconds)
    {
        _ = view.SetState(StateRole.Invisible);
        await Finish(WidthTo(view, 0f, seconds));
        if (!_hand.Contains(view))
        {
            _cards.Remove(view.Node, withDestroy: true);
            UpdateExtraCardsCount();
        }
    }

    /// <summary>Waits until all tweens are over. Cancelled if the hand is reset.</summary>
    private Task Finish(params Tween[] tweens) => Task.WhenAll(tweens.Select(static tween => tween.Finished)).WaitAsync(_reset.Token);

    private void BeginPreview(ReferenceView view)
    {
        _previewed = view;
        _preview.Sprite = view.GetImage(ImageRole.Background)!.Sprite;
        View!.GetImage(ImageRole.Preview)!.Sprite = view.GetImage(ImageRole.Avatar)!.Sprite;
        View.GetImage(ImageRole.Rarity)!.Sprite = view.GetImage(ImageRole.Rarity)!.Sprite;
        View.SetText(TextRole.Level, ((ShopCard)view.CustomData!).LevelIndex + 1);
        _preview.Node.ActiveSelf = true;
    }

    private Tween ScalePreview(float from, float to, float seconds)
    {
        _preview.Node.LocalScale = new Vector2(from);
        return Tween.To(() => _preview.Node.LocalScale.X, value => _preview.Node.LocalScale = new Vector2(value), to, seconds)
            .SetTarget(_preview);
    }

    private void EndPreview()
    {
        TweenRunner.Current.Kill(_preview);
        _preview.Node.ActiveSelf = false;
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

    /// <summary>
    /// Updates the number of cards in the pile. A card that is still flying there already counts. The pile is hidden
    /// while there are no cards beside it, because it would look like a card that was forgotten.
    /// </summary>
    private void UpdateExtraCardsCount()
    {
        Fade(View!.GetObject(ObjectRole.Decor)!, _cards.Instances.Count > 0);
        var waiting = _shopCards.Count(card => !IsInHand(card));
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
        // A hand that remains at the end of the battle may still show cards that the player no longer has.
        if (CardPanelShown && battleContext.BattlePhase.Value != BattlePhase.BattleFinished && _hand.Count > _shopCards.Count)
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
            Tween.To(() => glow.Color, value => glow.Color = value, Rgba.White, DealSeconds * 2f).SetRoundTrips(1).SetTarget(glow);
        }

        var label = View.GetContainer(ContainerRole.Money)!.AddReferenceView();
        label.SetText(TextRole.Count, $"+{count}");
        var group = label.Node.GetOrAdd<AlphaGroup>();
        (group.Alpha, label.Rect.AnchoredPosition) = (1f, Vector2.Zero);
        Tween.To(() => group.Alpha, value => group.Alpha = value, 0f, LabelSeconds).SetTarget(label).OnComplete(() => label.Node.ActiveSelf = false);
        Tween.To(
            () => label.Rect.AnchoredPosition, value => label.Rect.AnchoredPosition = value,
            new Vector2(0f, LabelRise), LabelSeconds).SetTarget(label);
    }
}
