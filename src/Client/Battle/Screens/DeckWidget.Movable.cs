using System.Numerics;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Content.Battle;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;
using Kesh.Runtime;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Screens;

/// <content>
/// The card that follows the finger, flies to a cell or returns from there. Methods take positions in window pixels.
/// </content>
public sealed partial class DeckWidget
{
    private const float ReturnSeconds = 0.15f;
    private const float FadeSeconds = 0.25f;
    private const float ToCellSeconds = 0.2f;

    private ReferenceView _movable = null!;
    private Vector2 _movableHome;
    private Vector2 _offset;
    private int _movableUse;

    /// <summary>
    /// Area of the card that the player is dragging or that is flying, in window pixels; null if there is none.
    /// </summary>
    public Box? MovingCard => View != null && _movable.GetImage(ImageRole.Avatar)!.Node.IsActive ? _movable.Rect.WorldBox : null;

    private Node MovableNode => _movable.Node;

    public void InitMovableForCard(ReferenceView? view, Cards card)
    {
        if (View != null && view != null)
        {
            TakeMovable(card);
            _movable.SetText(TextRole.Level, ((ShopCard)view.CustomData!).LevelIndex + 1);
            MovableNode.WorldPosition = view.Node.WorldPosition;
            _ = view.SetState(StateRole.Invisible);
            if (view == _previewed)
            {
                // Otherwise, the player would see the card twice.
                _preview.Node.ActiveSelf = false;
            }
        }
    }

    /// <summary>Remembers the distance between the card and the pointer, so that dragging keeps it.</summary>
    public void CalcMovableOffset(Vector2 pointer) => _offset = MovableNode.WorldPosition - pointer;

    public void SetMovablePosition(Vector2 pointer)
    {
        if (View != null)
        {
            MovableNode.WorldPosition = pointer + _offset;
        }
    }

    public void SetMovableScale(float scale)
    {
        if (View != null)
        {
            MovableNode.LocalScale = new Vector2(scale);
        }
    }

    public void FadeMovable(bool visible)
    {
        if (View != null)
        {
            TweenRunner.Current.Kill(_movable);
            ScaleTo(visible ? 1f : 0f, FadeSeconds);
        }
    }

    public async Task TweenMovableToCardView(ReferenceView? cardView)
    {
        if (View == null || cardView == null)
        {
            return;
        }

        var use = ++_movableUse;
        TweenRunner.Current.Kill(_movable);
        ScaleTo(IsInHand() ? 1f : PileScale, ReturnSeconds);
        _ = cardView.SetState(StateRole.Invisible);

        // The card's place may still be moving, because the others are making room for it.
        var from = MovableNode.WorldPosition;
        await Tween.To(static () => 0f, way => MovableNode.WorldPosition = Vector2.Lerp(from, FindPlace(), way), 1f, ReturnSeconds)
            .SetTarget(_movable).Finished;

        // By now, another card may be moving. The returned card must appear in the hand anyway. If the player has taken
        // this card again, InitMovableForCard hides it after this.
        if (IsInHand())
        {
            _ = cardView.SetState(StateRole.Visible);
        }

        if (use == _movableUse)
        {
            ResetMovableRect();
        }

        // While the player was dragging the card, it may have been moved to the pile to make room for another one.
        bool IsInHand() => _hand.Contains(cardView);

        Vector2 FindPlace() => IsInHand() ? cardView.Node.WorldPosition : _preview.Node.Parent!.WorldPosition;
    }

    public async Task ReturnCard(ReferenceView? cardView)
    {
        if (View != null && cardView != null)
        {
            // The other cards make room for it gradually.
            PutIn(cardView);
            WidthTo(cardView, FullWidth(cardView), FoldSeconds);
            UpdateExtraCardsCount();
            await Task.WhenAll(Enqueue(() => PushExtraCardIfNeed(cardView)), TweenMovableToCardView(cardView));
        }
    }

    public void ReturnCardFromScreenPoint(ScreenCardInfo info, Vector2 screenPoint)
    {
        var view = info.CardView ?? GetCardView(info.ShopCard);
        if (view != null)
        {
            view.Node.MoveToLast();
            InitMovableForCard(view, info.Card);
            SetMovableScale(0f);
            SetMovablePosition(screenPoint);
            ReturnCard(view).Forget("#DeckWidget# Returning a card");
        }
    }

    public async Task AnimateCardViewFromDeckToCoords(Coords cell, ReferenceView? view, Cards card)
    {
        if (View == null || view == null)
        {
            return;
        }

        InitMovableForCard(view, card);

        if (!_shopCards.Contains((ShopCard)view.CustomData!))
        {
            // The partner has placed the card. The player's own cards stay in the hand until they have landed.
            _hand.Remove(view);
        }

        var use = _movableUse;
        var target = camera.WorldToScreen(ground.GetNormalViewPosition(cell.Row, cell.Col));
        MoveTo(target, ToCellSeconds).SetEase(Ease.InQuart);
        await Tween.Sequence()
            .Append(ScaleTo(1.15f, ToCellSeconds * 0.25f))
            .Append(ScaleTo(0f, ToCellSeconds * 0.75f).SetEase(Ease.InQuart))
            .SetTarget(_movable).Finished;
        if (use == _movableUse)
        {
            ResetMovableRect();
        }
    }

    public void ResetMovableRect()
    {
        if (View is { IsDestroyed: false })
        {
            _movableUse++;
            TweenRunner.Current.Kill(_movable);
            _offset = Vector2.Zero;
            MovableNode.Rect!.AnchoredPosition = _movableHome;
            MovableNode.LocalScale = Vector2.One;
            _ = _movable.SetState(StateRole.Invisible);
        }
    }

    private void InitMovable(ReferenceView movable)
    {
        _movable = movable;
        _movableHome = movable.Rect.AnchoredPosition;
        _ = movable.SetState(StateRole.Invisible);
    }

    private void TakeMovable(Cards card)
    {
        _movableUse++;
        TweenRunner.Current.Kill(_movable);
        (_offset, MovableNode.LocalScale) = (Vector2.Zero, Vector2.One);
        card.FillView(_movable, avatarSq: false);
        _ = _movable.SetState(StateRole.Visible);
    }

    private Tween ScaleTo(float scale, float seconds) =>
        Tween.To(() => MovableNode.LocalScale.X, value => MovableNode.LocalScale = new Vector2(value), scale, seconds).SetTarget(_movable);

    private Tween MoveTo(Vector2 screen, float seconds) =>
        Tween.To(() => MovableNode.WorldPosition, value => MovableNode.WorldPosition = value, screen, seconds).SetTarget(_movable);
}
