/*
 * Builds the battle's hud when the window opens and then keeps it in step with the battle. OnOpen
 * resets the state, creates the helpers for touches, timer, emoji and health bars, and only then
 * subscribes, because a reactive property calls a new subscriber at once with its current value.
 * Afterwards, events and changed values select the looks and texts, while Update advances what
 * depends on time: the timers, health bars, emoji and long presses. The flags _isPreparation,
 * _preparationPaused and _hudDisabled are shared with the handlers of the preparation and together
 * decide whether cards and buttons respond.
 */
using Autofac.Features.AttributeFilters;
using Kesh.Client.Battle.Input;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Fights;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.Match.Shop;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Records;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// The main window of a battle, with the castles' health bars, the lives, the hand and the timers. It doesn't change
/// the battle, but reports the player's actions as events.
/// </summary>
[UiScreen(ScreenType.HudNew)]
public sealed partial class HudWindow(
    [KeyFilter(IDeckWidget.PlayerDeck)] DeckWidget hand, [KeyFilter(IDeckWidget.TeammateDeck)] DeckWidget teammateHand,
    SquadTeammateController teammate, TeammatePings pings, PlayerManager player, UserInfo user, BattleContext battleContext, OpponentAnimationManager reveal,
    BattleManager battleManager, SlotManager slots, Teams teams, SharedState state, Tweaks tweaks) : Window, IUpdated
{
    /// <summary>
    /// Created anew in OnOpen, like the other helpers below, so nothing may use it before the
    /// window has been opened.
    /// </summary>
    private HandTouches _touches = null!;
    private PrepareTimer _prepareTimer = null!;
    private CastleBar[] _castles = [];
    private EmojiTalk _emoji = null!;
    private DeckPeek _peek = null!;
    /// <summary>
    /// Null except in co-op battles, so calls go through "?." and do nothing elsewhere.
    /// </summary>
    private CoopTurns? _turns;
    /// <summary>
    /// Blocks the cards through IsAllowed, and "Fight!" and undo through CanClickFightOrUndo. The
    /// button to leave the battle ignores it.
    /// </summary>
    private bool _hudDisabled;
    /// <summary>
    /// Whether this player may act in the preparation. In co-op battles, OnTurnChanged sets it to
    /// whether the turn is the player's own, so it can be false while state.IsPreparation is still
    /// true.
    /// </summary>
    private bool _isPreparation;
    private bool _isBadConnection;
    /// <summary>
    /// True from the moment the player has reported ready until they undo it or a new round or turn
    /// begins. OnFight does nothing while it is true, and OnUndo nothing while it is false.
    /// </summary>
    private bool _preparationPaused;
    private bool _fightButtonDisabledByTutorial;
    /// <summary>
    /// Time for which the preparation's timer is held back at the start of a round or turn, in the
    /// clock's units. Zero or less lets the timer run.
    /// </summary>
    private float _preparationPopupDelay;
    /// <summary>
    /// The value that the fight's timer shows now, in whole seconds.
    /// </summary>
    private int _fightSeconds;

    /// <summary>Time after which the lighter bars behind the castles' health bars shrink too, in seconds.</summary>
    [Authored]
    public float HpUnderlayDuration { get; set; } = 1f;

    /// <summary>
    /// Played by OnCardTaken for a tap as well as a drag. Without a sound or its asset, the card is
    /// taken silently.
    /// </summary>
    [Authored]
    public AssetLink<SoundActionChainConfig>? TakeSound { get; set; }

    /// <summary>Sound for each of the last seconds of the preparation's timer.</summary>
    [Authored]
    public AssetLink<SoundActionChainConfig>? TickSound { get; set; }

    /// <summary>Sound for the moment when the preparation's timer reaches 0.</summary>
    [Authored]
    public AssetLink<SoundActionChainConfig>? LastTickSound { get; set; }

    /// <remarks>
    /// The hud is already invisible when a battle ends after its last round. If the previous frame dissolved then, the
    /// units and the falling castle would be doubled.
    /// </remarks>
    public override bool Dissolves => GetObject(ObjectRole.Interface)!.Get<AlphaGroup>() is not { Alpha: 0f };

    private bool IsAdventure => battleContext.FightMode == FightMode.Adventure;

    public void Update()
    {
        // While the game waits for the master, the timers and health bars stand still, and no long
        // press opens a card's details.
        if (!IsOpened || battleContext.WaitingForMaster.Value)
        {
            return;
        }

        UpdateTimers();
        foreach (var castle in _castles)
        {
            castle.Update();
        }

        _emoji.Update(Stage);
        _touches.Update();
    }

    protected override void OnOpen(object? context)
    {
        // -1 is outside the range of 0 to 1000 that ShowFightTime produces, so its first call is
        // sure to write the text.
        Log.Info("#pve# HudWindow.OnOpen");
        (_preparationPopupDelay, _fightSeconds) = (0f, -1);
        _hudDisabled = _isPreparation = _isBadConnection = _preparationPaused = _fightButtonDisabledByTutorial = false;
        var clock = Stage.Loop.Clock;
        var isCoop = battleContext.FightMode == FightMode.Coop;
        _prepareTimer = new PrepareTimer(Refs, Storage.GameSettings.PrepareTimerAlertSeconds)
        {
            Tick = TickSound?.Asset, LastTick = LastTickSound?.Asset,
        };
        // IsAllowed is evaluated at each touch and again after a tapped card's flight, so it
        // follows the flags as they change. Cards are refused once the player is ready, and while
        // the hand is being folded.
        _touches = new HandTouches(hand, player, battleManager, slots, Storage, clock)
        {
            IsAllowed = () => _isPreparation && !_preparationPaused && !hand.IsFolding && !_hudDisabled,
        };
        _touches.Taken += OnCardTaken;
        // Without this, a press that was cut off would stay pending, and Update could later take
        // it for a long one.
        Stage.Pointers.Interrupted += _touches.ForgetPress;
        // The removal works because two delegates for the same object and method are equal. So
        // _touches must still be the same object when this is disposed.
        WhileOpened.Add(Disposable.Create(this, static hud => hud.Stage.Pointers.Interrupted -= hud._touches.ForgetPress));
        _emoji = new EmojiTalk(Refs, user, Storage, teams, isCoop);
        _peek = new DeckPeek(Refs, teams);
        _castles =
        [
            AddCastle(SliderRole.PlayerHp, ObjectRole.PlayerHpMask, player.CastleHp, player.FullCastleHp),
            AddCastle(SliderRole.OpponentHp, ObjectRole.OpponentHpMask, player.OpponentCastleHp, player.FullOpponentCastleHp),
        ];
        _ = SetState(StateRole.HideCards);
        ListenToValues();
        ListenToBattle();
        ListenToTutorial();
        // Needs _peek to exist already, because the method groups passed there are bound to the
        // object that the field holds at that time.
        ListenToButtons();
        _ = SetState(IsAdventure ? StateRole.AdventurePrepare : StateRole.Prepare);
        _ = SetState(StateRole.Empty);
        ApplyTutorial();
        _ = SetState(isCoop ? StateRole.TwoByTwo : StateRole.OneOnOne);
        // The hand gets _touches.Listen to connect its card views, so _touches must be created
        // before this.
        hand.Init(GetInnerRef(InnerRefRole.Self)!, _touches.Listen, player.ShopData.Cards);
        _turns = isCoop ? new CoopTurns(Refs, hand, teammateHand, teammate.Shop, teams, state, pings, player.Summons) { Changed = OnTurnChanged } : null;
        _ = SetState(IsAdventure ? StateRole.ShowActiveBonuses : StateRole.HideActiveBonuses);
        ShowModifiers();
        WhileOpened.Add(user.AdventureMode.Modifiers.Changes.Subscribe(_ => ShowModifiers()));
        _ = SetState(StateRole.ConnectionGood);
        // Comes last, so that a look chosen by whoever opens the window is applied over the
        // defaults above.
        if (context is StateRole look)
        {
            _ = SetState(look);
        }
    }

    protected override void OnClose()
    {
        hand.Reset();
        teammateHand.Reset();
        base.OnClose();
    }

    private void ListenToValues()
    {
        WhileOpened.Add(player.Summons.Subscribe(_ => UpdateSummons()));
        WhileOpened.Add(tweaks.VisualizeHpInBattle.Subscribe(_ => UpdateCastleTexts()));
        WhileOpened.Add(battleContext.MasterRoundTripTime.Average.Subscribe(_ => UpdateConnection()));
        WhileOpened.Add(battleContext.PhotonRoundTripTime.Average.Subscribe(_ => UpdateConnection()));
        // When the wait is over, the timer's alert starts afresh. This also runs at once if nobody
        // is waiting, so _prepareTimer must already exist.
        WhileOpened.Add(battleContext.WaitingForMaster.Where(static waits => !waits).Subscribe(_ => ResetAlert()));
        AddHearts(ContainerRole.PlayerHearts, player.Lifes, () => battleContext.Rules.FullPlayerLives);
        AddHearts(ContainerRole.OpponentHearts, player.OpponentLifes, () => battleContext.Rules.FullOpponentLives);
    }

    private void ListenToBattle() => Streams.AddRange(
        WhileOpened,
        Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, OnRoundStarted),
        Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, OnPreparationFinished),
        Streams.Subscribe<SendSmileData>(NetGlobalEvent.SendSmile, smile => _emoji.Hear(smile)),
        Streams.Subscribe<PlayerPickedData>(NetGlobalEvent.PlayerPicked, data => _turns?.OnPicked(data)),
        Streams.Subscribe(UiEvent.TeamsReady, ShowNames),
        Streams.Subscribe<BuyCardUnitInfo>(UiEvent.BuyCardUnit, OnBought),
        Streams.Subscribe<ShopCard>(UiEvent.SellCardUnit, _ => OnCardReturned()),
        Streams.Subscribe(UiEvent.StartIntro, () => _ = SetState(StateRole.Invisible)),
        Streams.Subscribe(UiEvent.FinishIntro, () => _ = SetState(StateRole.Show)),
        Streams.Subscribe(UiEvent.DisableHud, () => _ = SetState(StateRole.Hide)),
        Streams.Subscribe(UiEvent.EnableHud, OnEnabled),
        Streams.Subscribe(DebugEvent.UseBattleCard, UseFirstCard),
        Streams.Subscribe<Player>(UiEvent.BotReplace, _ => ResetAlert()),
        Streams.Subscribe<ScreenType>(UiEvent.ScreenClosed, OnScreenClosed),
        Streams.Subscribe(UiEvent.BaseScreenTouch, () => _peek.OnTouch()));

    /// <summary>
    /// The lambdas read _touches when an event arrives. The tutorial can block tapping and dragging
    /// separately, and AllowFight also keeps OnFight and OnUndo from acting.
    /// </summary>
    private void ListenToTutorial() => Streams.AddRange(
        WhileOpened,
        Streams.Subscribe<bool>(UiEvent.SetHudButtonsDisabled, isDisabled => _hudDisabled = isDisabled),
        Streams.Subscribe<bool>(UiEvent.SetSummonClicksDisabled, isDisabled => _touches.IsTappingDisabled = isDisabled),
        Streams.Subscribe<bool>(UiEvent.SetSummonDragDisabled, isDisabled => _touches.IsDraggingDisabled = isDisabled),
        Streams.Subscribe(UiEvent.DisableFightButton, () => AllowFight(false)),
        Streams.Subscribe(UiEvent.EnableFightButton, () => AllowFight(true)));

    private void ListenToButtons()
    {
        OnClick(ButtonRole.Exit, AskToLeave);
        OnClick(ButtonRole.Fight, OnFight);
        OnClick(ButtonRole.Cancel, OnUndo);
        OnClick(ButtonRole.AllyNickname, _peek.ShowOwn);
        OnClick(ButtonRole.OpponentNickname, _peek.ShowOpponent);
        OnClick(ButtonRole.AllyTeammateNickname, _peek.ShowTeammate);
        OnClick(ButtonRole.OpponentTeammateNickname, _peek.ShowSecondOpponent);
    }

    private static void AskToLeave()
    {
        // The question closes whenever another window does. So first close those that would close by themselves soon.
        Array.ForEach([ScreenType.Hint, .. ScreenTypeExt.Bubbles, .. ScreenTypeExt.Banners], static screen => screen.Close());
        ScreenType.FightEscape.Open();
    }

    private CastleBar AddCastle(SliderRole slider, ObjectRole trail, ReactiveProperty<int> hp, ReactiveProperty<int> full)
    {
        var bar = new CastleBar(GetSlider(slider)!, GetObject(trail)?.Get<RectMask>(), HpUnderlayDuration, hp, full, Stage.Loop.Clock);
        // Merges both values, because a change of either the health or its maximum alters the
        // bar's proportion and the text. The handler already runs during Subscribe, so bar must be
        // assigned first.
        WhileOpened.Add(hp.Merge(full).Subscribe(_ =>
        {
            bar.Refresh();
            UpdateCastleTexts();
        }));
        return bar;
    }

    /// <summary>
    /// The maximum is passed as a function and read again at each change of the lives, rather than
    /// once when the window opens.
    /// </summary>
    private void AddHearts(ContainerRole role, ReactiveProperty<int> lives, Func<int> full) =>
        WhileOpened.Add(lives.Subscribe(left => GetContainer(role)!.FillHearts(left, full())));

    /// <summary>Shows the modifiers of the adventure run. Other battles have none.</summary>
    private void ShowModifiers() =>
        GetContainer(ContainerRole.ActiveBonuses)!.FillWithModifiers(IsAdventure ? user.AdventureMode.Modifiers : []);

    private void OnEnabled()
    {
        _ = SetState(StateRole.Show);

        // If the game stood still, the preparation may already be over.
        if (state.IsPreparation)
        {
            ShowHand();
        }
    }

    /// <summary>
    /// Called after each change to the look of a phase, because the tutorial's look has to be
    /// applied on top of it.
    /// </summary>
    private void ApplyTutorial()
    {
        if (battleContext.IsTutorialFight)
        {
            _ = SetState(StateRole.Tutorial);
        }
    }

    private void ShowNames()
    {
        ShowHint();
        _turns?.ShowNames();
        SetText(TextRole.Name, PlayerText.Literal(user.Nick.Value));
        SetText(TextRole.PlayerLevel, user.CastleLevel.Value);
        // If no opponent is a Player, the opponent's name and level keep their previous texts.
        if (teams.GetOpponents().OfType<Player>().FirstOrDefault() is { } opponent)
        {
            SetText(TextRole.OpponentNick, PlayerText.Literal(opponent.Nick));
            SetText(TextRole.OpponentLevel, opponent.CastleLevel);
        }
    }

    private void UpdateSummons()
    {
        SetText(TextRole.Counter, player.Summons.Value);
        // A negative count is only logged. The text above shows it unchanged.
        if (player.Summons.Value < 0)
        {
            Log.Error($"Summons incorrect on playerManager #{player.PlayerId}");
        }
    }

    private void UpdateCastleTexts()
    {
        Show(TextRole.PlayerPower, player.CastleHp.Value, player.FullCastleHp.Value);
        Show(TextRole.EnemyPower, player.OpponentCastleHp.Value, player.FullOpponentCastleHp.Value);

        void Show(TextRole role, int hp, int full)
        {
            // The text is written only while it is visible. That's why ListenToValues calls this
            // again when the tweak is switched on.
            GetText(role)!.SetActive(tweaks.VisualizeHpInBattle.Value);
            if (tweaks.VisualizeHpInBattle.Value)
            {
                SetText(role, $"{hp}/{full}");
            }
        }
    }

    private void UpdateConnection()
    {
        var (master, photon) = (battleContext.MasterRoundTripTime.Average.Value, battleContext.PhotonRoundTripTime.Average.Value);
        // One slow average is enough, and one exactly at its threshold still counts as good.
        var isBad = master > Storage.GameSettings.RttTreshold || photon > Storage.GameSettings.PhotonRttTreshold;
        // Runs for each new average, so only a change between good and bad reaches the look and
        // the log.
        if (isBad != _isBadConnection)
        {
            _isBadConnection = isBad;
            _ = SetState(isBad ? StateRole.ConnectionBad : StateRole.ConnectionGood);
            Log.Info($"isBadConnection {isBad}, mRtt {master}, pRtt {photon}");
        }
    }

    private void UpdateTimers()
    {
        if (_preparationPopupDelay > 0f)
        {
            _preparationPopupDelay -= Stage.Loop.Clock.Delta;
        }

        // Checked after the subtraction, so the timer starts in the same frame in which the delay
        // runs out. With 0.01 left and a frame of 0.016, the delay becomes -0.006 and the
        // countdown begins.
        if (_preparationPopupDelay <= 0f)
        {
            // In co-op battles, the time left in the current turn takes precedence over the shared
            // timer. Values below 0 count as 0.
            _prepareTimer.CountDown(Math.Max(0f, _turns?.GetSecondsLeft() ?? state.PrepareTimer));
        }

        // OnPreparationFinished has already shown the fight's time less the length of the reveal,
        // and this leaves it in place until the reveal ends. With 60 seconds and a reveal of 5,
        // the text stays at 00:55 instead of jumping back to 01:00.
        if (!reveal.IsPlaying)
        {
            ShowFightTime(state.FightTimer);
        }
    }

    private void ShowFightTime(float left)
    {
        // Cuts off fractions, so 75.9 becomes 75 and is shown as 01:15. Negative times give 00:00,
        // and 1000 or more gives the sign for infinity.
        var seconds = (int)Math.Clamp(left, 0f, 1000f);
        // Called in nearly every frame, so the text is built only when the whole second changes.
        if (seconds != _fightSeconds)
        {
            _fightSeconds = seconds;
            SetText(TextRole.TimerBattle, seconds < 1000 ? $"{seconds / 60:D2}:{seconds % 60:D2}" : "∞");
        }
    }
}
