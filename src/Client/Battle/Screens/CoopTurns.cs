using System.Numerics;
using Kesh.Client.Battle.Input;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Battle.Screens;

/// <summary>Shows whose turn it is in a co-op battle, and the cards in the partner's hand.</summary>
public sealed class CoopTurns
{
    /// <summary>Time in which the player's hand moves aside for their partner's, in seconds.</summary>
    private const float MoveSeconds = 0.15f;

    private readonly ReferenceView _hud;
    private readonly DeckWidget _hand;
    private readonly DeckWidget _teammateHand;
    private readonly Teams _teams;
    private readonly SharedState _state;
    private readonly ReadOnlyReactiveProperty<int> _cardsLeft;
    private bool _hadTurn;

    /// <param name="cardsLeft">Number of cards that the player can still place.</param>
    public CoopTurns(
        ReferenceView hud, DeckWidget hand, DeckWidget teammateHand, ShopData teammateShop, Teams teams, SharedState state, TeammatePings pings,
        ReadOnlyReactiveProperty<int> cardsLeft)
    {
        (_hud, _hand, _teammateHand, _teams, _state, _cardsLeft) = (hud, hand, teammateHand, teams, state, cardsLeft);
        teammateHand.Init(hud.GetInnerRef(InnerRefRole.Teammate)!, null, teammateShop.Cards);

        // In wide windows, the partner's hand is in front of the player's. It is only transparent during their turn.
        hud.GetInnerRef(InnerRefRole.Teammate)!.Node.GetOrAdd<AlphaGroup>().BlocksTouches = false;
        hud.WhileShown.Add(pings.Left.Subscribe(left => hud.SetText(TextRole.PingsCount, left)));
        hud.WhileShown.Add(cardsLeft.Subscribe(_ => UpdateSign()));
    }

    /// <summary>
    /// Called at the start of each preparation, and when the player's own turn begins or ends during it. The argument
    /// tells whether it is the player's turn now.
    /// </summary>
    public required Action<bool> Changed { get; init; }

    public bool IsOwn { get; private set; }

    /// <summary>Whether the partner's turn in this preparation has begun or is already over.</summary>
    public bool IsTeammateDone { get; private set; }

    public void ShowNames()
    {
        if (_teams.Teammate is { } teammate)
        {
            _hud.SetText(TextRole.TeammateNick, PlayerText.Literal(teammate.Nick));
            _hud.SetText(TextRole.TeammateLevel, teammate.CastleLevel);
        }

        if (_teams.GetOpponents()[1] is { } opponent)
        {
            _hud.SetText(TextRole.SecondOpponentNick, PlayerText.Literal(opponent.Nick));
            _hud.SetText(TextRole.SecondOpponentLevel, opponent.CastleLevel);
        }
    }

    public void OnOtherRoundStarted(PlayerStartRoundData data)
    {
        if (_teams.IsTeammate(data.PlayerId))
        {
            _teammateHand.ShowCardPanel(static view => view.SetState(StateRole.Unlocked)).Forget("#ui# Dealing the partner's hand");
        }
    }

    public void Begin(bool isOwn)
    {
        _hadTurn = IsTeammateDone = false;
        Change(isOwn);
    }

    public void OnPicked(PlayerPickedData data)
    {
        if (!_state.IsPreparation)
        {
            // Ignore messages about the last turn of a preparation that is already over.
            return;
        }

        if (_teams.IsSelf(data.PlayerId))
        {
            Change(data.IsPicked);
        }
        else if (_teams.IsTeammate(data.PlayerId) && !data.IsPicked)
        {
            _teammateHand.HideCardPanel().Forget("#ui# Folding the partner's hand");
            if (_hadTurn)
            {
                Wait();
            }
        }
    }

    public void End()
    {
        IsOwn = false;
        _teammateHand.HideCardPanel().Forget("#ui# Folding the partner's hand");
    }

    /// <summary>
    /// Returns the remaining time of the current turn, in seconds. If neither partner has the turn, returns the
    /// remaining time of the preparation.
    /// </summary>
    public float GetSecondsLeft()
    {
        if (_state.States.Count == 0)
        {
            return 0f;
        }

        var (own, teammate) = (_state.GetState(_teams.Self), _state.GetState(_teams.Teammate));
        return own is { IsPicked: true } ? own.PickTimer
            : teammate is { IsPicked: true } ? teammate.PickTimer
            : _state.PrepareTimer;
    }

    private void Change(bool isOwn)
    {
        IsOwn = isOwn;
        Changed(isOwn);
        var look = isOwn ? StateRole.Unlocked : StateRole.Locked;
        _ = _hud.GetInnerRef(InnerRefRole.Self)!.SetState(look);
        _ = _hud.GetInnerRef(InnerRefRole.Teammate)!.SetState(StateRole.Locked);
        _hand.SetCardsState(look);
        if (isOwn)
        {
            _hadTurn = true;
            Tell("HUDnew_tmp_02", StateRole.PlayerTurn);
            UpdateSign();
            if (IsTeammateDone)
            {
                Streams.Raise(UiEvent.AddTurnPopup, StateRole.PlayerTurn);
            }

            return;
        }

        if (_hadTurn)
        {
            _hand.HideCardPanel().Forget("#ui# Folding the hand");
        }

        if (IsTeammateDone)
        {
            Wait();
        }
        else
        {
            IsTeammateDone = true;
            Tell("HUDnew_tmp_13", StateRole.TeammateTurn);
        }
    }

    /// <summary>Asks the player to place cards only while there are any.</summary>
    private void UpdateSign()
    {
        if (IsOwn)
        {
            _hud.GetObject(ObjectRole.TurnSign)!.ActiveSelf = _cardsLeft.CurrentValue > 0;
        }
    }

    /// <summary>Shows that both partners are ready and are waiting for their opponents.</summary>
    private void Wait() => Tell("HUDnew_tmp_14", StateRole.Waiting);

    private void Tell(string phrase, StateRole state)
    {
        _hud.SetText(TextRole.Content, _hud.GetPhrase(phrase));
        var hand = _hud.GetInnerRef(InnerRefRole.Self)!.Rect;
        var from = hand.AnchoredPosition;
        _ = _hud.SetState(state);
        Glide(hand, from);
    }

    /// <summary>Lets the hand move from its previous place to the one that a state has given it.</summary>
    private static void Glide(UiRect hand, Vector2 from)
    {
        var (to, stage) = (hand.AnchoredPosition, hand.Stage);
        var isWide = WindowShape.IsWide(stage.Size);
        TweenRunner.Current.Kill(hand);
        if (from != to)
        {
            Tween.To(static () => 0f, way => hand.AnchoredPosition = IsSameWindow() ? Vector2.Lerp(from, to, way) : hand.AnchoredPosition, 1f, MoveSeconds)
                .SetTarget(hand);
        }

        // Otherwise, the window has changed its shape, and the hand already has another place.
        bool IsSameWindow() => WindowShape.IsWide(stage.Size) == isWide;
    }
}
