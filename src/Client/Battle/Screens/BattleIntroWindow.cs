using System.Numerics;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.View;
using Kesh.Client.Records;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;
using R3;

namespace Kesh.Client.Battle.Screens;

/// <summary>Shows the players of a battle and their decks. The window closes at the end of its animation.</summary>
[UiScreen(ScreenType.BattleIntro), NeedsEvents("open", "finish")]
public sealed class BattleIntroWindow(Teams teams, BattleContext battleContext, BattlegroundView ground) : Window
{
    private const float SmallScale = 0.1f;

    /// <summary>The point from which the cards are dealt.</summary>
    [Authored]
    public UiRect? CardStartPoint { get; set; }

    [Authored]
    public float StartDelay { get; set; } = 0.5f;

    /// <summary>Time between the appearance of one deck and the next, in seconds.</summary>
    [Authored]
    public float DelayOffset { get; set; } = 0.5f;

    /// <summary>Time over which a deck's cards appear one after another, in seconds.</summary>
    [Authored]
    public float ShowDeckDelay { get; set; } = 1f;

    /// <summary>Time in which a single card appears, in seconds.</summary>
    [Authored]
    public float ShowDeckDuration { get; set; } = 0.25f;

    /// <summary>
    /// Maximum space between the cards of a large deck, in canvas units. If it is negative, the cards overlap.
    /// </summary>
    [Authored]
    public float MaxSpacing { get; set; } = -100f;

    /// <summary>Largest number of cards that are shown edge to edge, without overlap or space between them.</summary>
    [Authored]
    public int MinDeckSize { get; set; } = 5;

    protected override void OnOpen(object? context)
    {
        WhileOpened.Add(Refs.AnimationEvent.Where(static name => name == "open").Subscribe(_ => ground.LockedArea.Show(hasLock: true)));
        WhileOpened.Add(Refs.AnimationEvent.Where(static name => name == "finish").Subscribe(_ => CloseSelf()));
        var isCoop = battleContext.FightMode == FightMode.Coop;
        _ = SetState(isCoop ? StateRole.TwoByTwo : StateRole.OneOnOne);
        var isRun = battleContext.FightMode == FightMode.Adventure;
        _ = SetState(isRun ? StateRole.Adventure : StateRole.Duel);
        var self = teams.Self;
        ShowDeck(ContainerRole.PlayerCards, self.Deck, StartDelay);
        SetText(TextRole.Name, PlayerText.Literal(self.Nick));
        ShowFace(InnerRefRole.UserAvatar, self);
        var opponents = teams.GetOpponents();
        if (isCoop && opponents is [{ IsBot: false }, { IsBot: true }])
        {
            // If only the second opponent is a bot, show the bot first.
            opponents.Reverse();
        }

        if (opponents.OfType<Player>().FirstOrDefault() is { } opponent)
        {
            ShowDeck(ContainerRole.OpponentCards, opponent.Deck, StartDelay + DelayOffset);
            SetText(TextRole.OpponentNick, PlayerText.Literal(opponent.Nick));
            ShowFace(InnerRefRole.EnemyAvatar, opponent);
        }

        if (isCoop)
        {
            ShowSecond(TextRole.TeammateNick, InnerRefRole.TeammateAvatar, ContainerRole.Cards, teams.Teammate, 2);
            ShowSecond(TextRole.SecondOpponentNick, InnerRefRole.SecondOpponentAvatar, ContainerRole.OpponentCards2, opponents[1], 3);
        }

        // Start the animation last. It begins with both sides outside of the window, but the way of the cards has to be
        // measured where the sides will be when the cards fly.
        _ = SetState(isRun && battleContext.FightNumber >= Storage.AdventureSettings.MaxMatches ? StateRole.Special : StateRole.Common);
    }

    private void ShowSecond(TextRole name, InnerRefRole face, ContainerRole cards, Player? shown, int place)
    {
        if (shown != null)
        {
            SetText(name, PlayerText.Literal(shown.Nick));
            ShowFace(face, shown);
            ShowDeck(cards, shown.Deck, StartDelay + (place * DelayOffset));
        }
    }

    /// <summary>Shows a player's avatar. Some players have a second one, for co-op battles.</summary>
    private void ShowFace(InnerRefRole role, Player shown)
    {
        foreach (var face in Refs.InnerRefs)
        {
            if (face.Is(role))
            {
                face.InnerRef.FillAvatarView(shown.AvatarPath, shown.AvatarFramePath);
            }
        }
    }

    private void ShowDeck(ContainerRole role, IReadOnlyList<CardInfo> deck, float delay)
    {
        var cards = GetContainer(role)!;
        TweenRunner.Current.Kill(cards, complete: true);
        var more = Math.Clamp(deck.Count - MinDeckSize, 0, MinDeckSize);
        cards.FillWithItems(deck, static (view, card) =>
        {
            var face = view.GetInnerRef(InnerRefRole.Card)!;
            card.Card!.FillView(face, avatarSq: false);
            face.SetText(TextRole.Level, "");
        });
        cards.Fit(MaxSpacing * more / MinDeckSize);
        var dealing = Tween.Sequence();
        for (var i = 0; i < deck.Count; i++)
        {
            var item = cards.Instances[i];
            var card = item.Get<ReferenceView>()!.GetInnerRef(InnerRefRole.Card)!.Node;
            var group = item.GetOrAdd<AlphaGroup>();
            group.Alpha = 0f;
            card.LocalScale = Vector2.One;
            card.Rect!.AnchoredPosition = Vector2.Zero;
            var place = card.LocalPosition;
            card.WorldPosition = CardStartPoint?.Node.WorldPosition ?? card.WorldPosition;
            card.LocalScale = new Vector2(SmallScale);
            var start = delay + (ShowDeckDelay / deck.Count * i);
            dealing.Insert(start, Tween.To(() => group.Alpha, value => group.Alpha = value, 1f, ShowDeckDuration));
            dealing.Insert(start, Tween.To(() => card.LocalPosition, value => card.LocalPosition = value, place, ShowDeckDuration));
            dealing.Insert(start, Tween.To(() => card.LocalScale, value => card.LocalScale = value, Vector2.One, ShowDeckDuration));
        }

        dealing.SetTarget(cards);
    }
}
