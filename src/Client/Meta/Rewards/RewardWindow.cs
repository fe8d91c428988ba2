using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Records;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using Kesh.Client.User;
using Kesh.Client.User.Shop;
using Kesh.Content.Economy;
using Kesh.Core.Time;
using Kesh.Runtime;
using static Kesh.Content.Economy.MobileBankItems;

namespace Kesh.Client.Meta.Rewards;

/// <summary>
/// Shows rewards one by one and then all of them together. Players also choose or replace the cards of some chests
/// here.
/// </summary>
// The window itself doesn't have the states below. Its code uses them for the info bubble that it opens.
[UiScreen(ScreenType.Reward), MayLack(StateRole.ArrowBottom, StateRole.ArrowRight)]
public sealed partial class RewardWindow(UserInfo userInfo, RewardAnchors anchors, FrameLoop loop) : Window
{
    /// <summary>Time after which a closed chest opens by itself, in seconds.</summary>
    private const float ChestPatience = 3f;

    /// <summary>
    /// Fraction of an animation after which a click continues with the next reward. Before that, it only ends the
    /// animation.
    /// </summary>
    private const float Seen = 0.5f;

    /// <summary>An animation counts as not started while less than this fraction of it has played.</summary>
    private const float Begun = 1f / 120f;

    private RewardContext _context = null!;
    private State _currentState;
    private int _currentShowBonusIndex;

    /// <summary>Whether there is money among the rewards. If there is, the upper row shows only the money.</summary>
    private bool _hasCurrencies;

    /// <summary>Whether only buttons lead to the next step, not a click anywhere else.</summary>
    private bool _isLocked;

    private enum State
    {
        PhaseOldSeason,
        PhaseNewSeason,

        /// <summary>A closed chest is shown.</summary>
        Phase1,

        /// <summary>A single reward is shown, or cards that the player can choose or replace.</summary>
        Phase2,

        /// <summary>All rewards are shown.</summary>
        Phase3,
        PhaseCompensation,
        PhaseCompensationFinish,
    }

    /// <summary>Time before the player can choose one of two cards, in seconds.</summary>
    [Authored]
    public float ChoiceLootboxDelay { get; set; } = 1f;

    /// <summary>
    /// False while the player chooses or swaps cards. Otherwise, clicks that were meant to open the chest would also
    /// choose or swap.
    /// </summary>
    public override bool IsTappedThrough => !_isLocked;

    public override bool ContinuesByKey => !_isLocked;

    private BehaviourE LootboxType => _context.BankItem?.Behaviour ?? BehaviourE.None;

    private bool IsComplexLootbox => LootboxType != BehaviourE.None;

    /// <summary>
    /// Whether the player first chooses or replaces cards of the chest, and gets them only at the end.
    /// </summary>
    private bool IsOpenedInSteps => LootboxType is BehaviourE.choice or BehaviourE.replace;

    private BankLootboxInfo? InProgress => userInfo.BankLootboxesInProgress.GetValueOrDefault(_context.BankItem?.Id ?? 0);

    protected override void OnOpen(object? context)
    {
        if (context is not RewardContext reward)
        {
            Log.Error("RewardWindow: context is broken");
            CloseSelf();
            return;
        }

        _context = reward;
        OnAfterClose = reward.OnClose;
        _currentShowBonusIndex = -1;
        Forget();
        _hasCurrencies = reward.SortByBonusType(isMoneyFirst: false);
        OnClick(ButtonRole.Overlay, ProceedNext);
        SetState(StateRole.Reset);
        reward.State = reward.LootboxId != 0 ? RewardContext.WinState.Lootbox : RewardContext.WinState.Ordinary;
        if (Storage.Lootboxes.TryGetValue(reward.LootboxId, out var lootbox))
        {
            lootbox.FillView(Refs, isOpened: false);
            SetImage(ImageRole.Top, lootbox.IconPathCoverOpened);
            SetText(TextRole.Title, lootbox.Title);
        }

        if (reward.LastLeagueSeason is { } league)
        {
            ShowOldSeason(league);
        }
        else if (reward.State == RewardContext.WinState.Ordinary)
        {
            SetState(StateRole.Ordinary);
            ConfigureNextCycleStateStep();
        }
        else if (IsOpenedInSteps && InProgress is { IsPurchasedNow: false })
        {
            ConfigureNextCycleStateStep();
        }
        else
        {
            ShowLootbox(common: !IsComplexLootbox);
        }
    }

    protected override void OnClose() => Forget();

    private void Forget()
    {
        _isLocked = _lockCardSelecting = false;
        _viewsToBonuses.Clear();
        _phase3RewardsView.Clear();
    }

    private void ProceedNext()
    {
        if (_isLocked)
        {
            return;
        }

        switch (_currentState)
        {
            case State.PhaseOldSeason:
                ShowNewSeason();
                break;
            case State.PhaseNewSeason:
                SetState(StateRole.SeasonIntro);
                ShowLootbox(common: false);
                break;
            case State.Phase1:
                ConfigureNextCycleStateStep();
                break;
            case State.Phase2:
                if (FinishAnimationsForState(StateRole.Cycle) is >= Seen or < Begun)
                {
                    ConfigureNextCycleStateStep();
                }

                break;
            case State.Phase3:
                if (!FinishShowingResults())
                {
                    ShowCompensationPhase();
                }

                break;
            case State.PhaseCompensation:
                ShowCompensationPhase();
                break;
            default:
                CloseSelf();
                break;
        }
    }

    private void ShowOldSeason(Leagues league)
    {
        _currentState = State.PhaseOldSeason;
        SetState(StateRole.SeasonEndedShow);
        SetText(TextRole.CurrentLeagueFinished, league.Title);
        SetAmount(TextRole.LastRating, userInfo.SeasonLastRatingMax.Value);
        SetImage(ImageRole.League, league.IconPath);
    }

    private void ShowNewSeason()
    {
        _currentState = State.PhaseNewSeason;
        SetState(StateRole.NewSeasonShow);
        var league = Storage.FindMyLeague(userInfo);
        SetText(TextRole.CurrentLeague, league?.Title);
        SetAmount(TextRole.Rating, userInfo.Rating.Value);
        SetTextValues(TextRole.RatingAfterReset, Storage.LeagueSettings.SeasonsStartLeague?.GetRatingToAchieve() ?? 0);
        if (league != null)
        {
            SetImage(ImageRole.NewLeague, league.IconPath);
        }
    }

    private void ShowLootbox(bool common)
    {
        _currentState = State.Phase1;
        if (common)
        {
            SetState(StateRole.CommonIntro);
        }

        if (IsComplexLootbox)
        {
            SetState(StateRole.MiddleNameIntro);
        }

        SetState(StateRole.Lootbox);
        SetState(LootboxType == BehaviourE.choice ? StateRole.RewardNormalFlow : StateRole.RewardSkipPhasesFlow);
        OnClick(ButtonRole.Open, ConfigureNextCycleStateStep);
        OnClick(ButtonRole.SkipAllPhases, () =>
        {
            _currentShowBonusIndex = _context.Bonuses.Count;
            ConfigureNextCycleStateStep();
        });
        OpenByItself().Forget("#ui# A chest that opens by itself");
    }

    private async Task OpenByItself()
    {
        await Waits.WaitSeconds(ChestPatience, Closed);
        if (_currentState == State.Phase1)
        {
            ConfigureNextCycleStateStep();
        }
    }
}
