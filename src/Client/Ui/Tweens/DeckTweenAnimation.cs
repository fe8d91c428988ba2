/*
 * PlayAll records where each child of the layout stands and switches the layout off, and Update
 * then moves the cards until the total time has passed. StopAll ends the run and switches the
 * layout on again, whether Update or a caller invokes it. The cards must stand in their final
 * places when PlayAll is called, because those positions become the targets.
 */
using System.Numerics;
using Kesh.Engine.Clips;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Client.Ui.Tweens;

/// <summary>Lets the cards of a row fly in from the right, starting with the last one.</summary>
public sealed class DeckTweenAnimation(LineLayout layoutGroup, Curve curve, float singleCardDuration, float cardTimeOffset)
    : BaseTweenAnimation, IUpdated
{
    private readonly List<CardData> _cards = [];
    private bool _isPlaying;
    private double _startTime;

    public override bool IsPlaying => _isPlaying;

    private double Now => Stage.Loop.Clock.Time;

    /// <summary>Plays the animation. There is only one, so the name doesn't matter.</summary>
    public override float PlaySequence(string sequenceName) => PlayAll();

    public override float PlayAll()
    {
        _isPlaying = true;
        _startTime = Now;
        _cards.Clear();
        var children = layoutGroup.Node.Children;
        // Walking backwards makes the last child entry 0, which starts without delay.
        for (var i = children.Count - 1; i >= 0; i--)
        {
            var place = children[i].WorldPosition;
            _cards.Add(new CardData(children[i], place + new Vector2(Stage.Size.X, 0f), place));
        }

        layoutGroup.Enabled = false;
        // With 5 cards, 0.3 and 0.1 seconds this gives 0.8, although the last card lands at 0.7.
        return singleCardDuration + (cardTimeOffset * children.Count);
    }

    public override void StopAll()
    {
        _isPlaying = false;
        layoutGroup.Enabled = true;
    }

    public void Update()
    {
        if (!_isPlaying)
        {
            return;
        }

        for (var i = 0; i < _cards.Count; i++)
        {
            var (card, start, final) = _cards[i];
            var passed = (float)(Now - (_startTime + (cardTimeOffset * i)));
            // Before a card's turn the negative time clamps to 0, and a duration of 0 skips the
            // division.
            var way = curve.At(singleCardDuration > 0f ? Math.Clamp(passed / singleCardDuration, 0f, 1f) : 1f);
            if (!card.IsDestroyed)
            {
                card.WorldPosition = start + ((final - start) * way);
            }
        }

        if (Now > _startTime + singleCardDuration + (cardTimeOffset * _cards.Count))
        {
            StopAll();
        }
    }

    private readonly record struct CardData(Node Card, Vector2 StartPosition, Vector2 FinalPosition);
}
