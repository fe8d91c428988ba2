using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Records;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Core.Events;
using Kesh.Core.Formulas;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui.Controls;
using R3;

namespace Kesh.Client.Meta.Features.CardDetails;

/// <summary>
/// The details of a card. The context decides whether the owner can upgrade the card and put it into the deck here, and
/// whether arrows lead to the other cards.
/// </summary>
[UiScreen(ScreenType.CardPopup), NeedsEvents("changeLevel", "finish")]
public sealed partial class CardWindow(
    Storage storage, UserInfo userInfo, FormulaManager formulaManager, StatsContainer statsContainer, FeatureNotice notice) : Window
{
    private readonly List<CardInfo> _iterableCards = [];
    private CardInfo _cardData = null!;
    private Cards _cardProto = null!;
    private AnimationFreezer _upgradeAnimator = null!;
    private bool _fullMode;
    private bool _disableSelection;
    private bool _rotateOverCards;

    /// <summary>The scroll area with the card's details.</summary>
    [Authored]
    public ScrollArea Scroller { get; set; } = null!;

    /// <summary>
    /// Element that contains the stats in wide windows, in which there is enough space below the card.
    /// </summary>
    [Authored]
    public Node BelowCard { get; set; } = null!;

    /// <summary>Panel with the card's abilities. In tall windows, the stats are below it.</summary>
    [Authored]
    public Node Ability { get; set; } = null!;

    private ReferenceView Self => GetInnerRef(InnerRefRole.Self)!;

    private AvatarView Avatar => Self.Node.Get<AvatarView>()!;

    protected override void OnOpen(object? context)
    {
        var opened = (CardWindowContext)context!;
        SetCard(opened.CardInfo!);
        (_fullMode, _disableSelection, _rotateOverCards) = (opened.FullMode, opened.DisableSelection, opened.RotateOverCards);
        WhileOpened.Add(userInfo.Gold.Subscribe(gold => SetAmount(TextRole.Gold, gold)));
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
        OnClick(ButtonRole.Upgrade, OnUpgradeClick);
        OnClick(ButtonRole.CantUpgrade, TellWhatIsMissing);
        OnClick(ButtonRole.Select, OnSelectClick);
        OnClick(ButtonRole.Video, OnVideoClick);
        OnClick(ButtonRole.GoLeft, () => OnNextCardClick(isLeft: true));
        OnClick(ButtonRole.GoRight, () => OnNextCardClick(isLeft: false));
        WhileOpened.Add(Self.AnimationEvent.Subscribe(OnAnimationEvent));
        FollowFocus();
        var stage = Stage;
        stage.Resized += PlaceFigures;
        WhileOpened.Add(Disposable.Create(() => stage.Resized -= PlaceFigures));
        PlaceFigures();
        var effect = GetObject(ObjectRole.FxUpgrade)!.Get<Skeleton>()!;

        // If the window was closed during an upgrade, the effect is still visible. Return to its first frame, which is
        // empty.
        effect.Restart();
        _upgradeAnimator = new AnimationFreezer(effect);
        WhileOpened.Add(_upgradeAnimator);

        _iterableCards.Clear();
        if (_rotateOverCards)
        {
            _iterableCards.AddRange(userInfo.GetOwnedCards());
            _iterableCards.AddRange(userInfo.GetMissingCards());
        }

        UpdateView();
        ScrollToTop();
    }

    protected override void OnClose() => StopScrolling();

    protected override void OnInternalDestroy() => statsContainer.Clear();

    private void PlaceFigures()
    {
        var figures = GetContainer(ContainerRole.Stats)!.Node;
        var parent = WindowShape.IsWide(Stage.Size) ? BelowCard : Ability.Parent!;
        if (figures.Parent != parent)
        {
            figures.SetParent(parent, keepWorldPlace: false);
            figures.SiblingIndex = parent == BelowCard ? 0 : Ability.SiblingIndex + 1;
        }
    }

    private void SetCard(CardInfo card) => (_cardData, _cardProto) = (card, card.Card!);

    private void OnAnimationEvent(string name)
    {
        if (name == "changeLevel")
        {
            // The tile still shows the cards that the upgrade has used.
            CardTile.ShowLevel(GetInnerRef(InnerRefRole.Card)!, _cardData, userInfo.Gold.Value, StateRole.ProgressMax);
        }
        else if (name == "finish")
        {
            UpdateView();
        }
    }

    private void UpdateView()
    {
        _isUpgrading = false;
        ShowVideo();
        SetText(TextRole.Title, _cardProto.Title);
        SetText(TextRole.Class, _cardProto.CardType2?.Title);
        SetText(TextRole.Description, _cardProto.Description);
        SetText(TextRole.CardRarity, _cardProto.Rarity?.Title);
        if (_cardProto.Rarity is { } rarity)
        {
            SetState(rarity.GetStateRole());
        }

        ShowFigures();
        GetObject(ObjectRole.StatTarget)!.ActiveSelf = _cardProto.IsBoomerang();
        var view = GetInnerRef(InnerRefRole.Card)!;
        view.Node.Get<CardView>()?.SetData(_cardData);
        view.SetState(StateRole.Medium);
        view.SetState(StateRole.HideLevel);
        Self.Id.Value = "fx_lvl_value";
        Avatar.Reset();
        Avatar.Level = _cardData.LevelIndex + 1;
        ShowOwnership();

        // Set this state after all others. It keeps the window's size and the arrows' positions the same for all cards.
        SetState(_rotateOverCards ? StateRole.RotationEnabled : StateRole.RotationDisabled);
        SetTextValues(TextRole.SpecialCellDesc, MathF.Round(_cardProto.BuffFactor * 100f));
        GetContainer(ContainerRole.Items)!.FillWithItems(BuffGrid.GetCells(_cardProto), static (cell, state) => cell.SetState(state));
        Rect.RebuildLayout();
    }

    private void ShowFigures()
    {
        var level = _cardData.LevelIndex;
        var vars = StatVarCreator.CreateVars(_cardProto, level);
        var abilities = _cardProto.DescribeAbilities(level, formulaManager);
        SetText(TextRole.AbilityDesc, abilities);
        SetState(abilities == "" ? StateRole.HideSpecialCellsRow : StateRole.ShowSpecialCellsRow);
        var stats = GetContainer(ContainerRole.Stats)!;
        stats.Clear();
        statsContainer.Clear();
        statsContainer.AddCardStats(
            _cardProto, level, _fullMode && userInfo.CanUpgrade(_cardData), stats, vars, StatVarCreator.CreateVars(_cardProto, level + 1));
    }

    /// <summary>Shows why the player can't have the card yet, or what they can do with it.</summary>
    private void ShowOwnership()
    {
        SetState(StateRole.Locked);
        var league = storage.FindLeagueByCardId(_cardProto.Id);
        var isOwned = userInfo.HasCard(_cardData);
        if (!isOwned && (storage.FindLeagueByRating(userInfo.RatingMax.Value)?.Ord ?? 0) < (league?.Ord ?? 0))
        {
            SetTextValues(TextRole.Prompt, league?.Title);
            return;
        }

        SetState(StateRole.Regular);
        if (!_fullMode || !isOwned)
        {
            return;
        }

        SetState(_disableSelection ? StateRole.SelectedInactive
            : userInfo.Deck.Cards.Exists(card => card.CardId == _cardData.CardId) ? StateRole.NotSelectable : StateRole.Selectable);
        if (_cardProto.Rarity?.GetUpgrade(_cardData.LevelIndex) is not { } upgrade)
        {
            return;
        }

        SetState(userInfo.MaxCastleLevelReached() ? StateRole.HideCastleUpgrade : StateRole.ShowCastleUpgrade);
        SetState(userInfo.CanUpgrade(_cardData) ? StateRole.Active : StateRole.Inactive);
        SetAmount(TextRole.Price, upgrade.Money);
        SetAmount(TextRole.MoneyCount, upgrade.Money);
        SetText(TextRole.Exp, $"+{upgrade.CastleExp}");
        SetText(TextRole.Exp2, $"+{upgrade.CastleExp}");
    }

    private void OnSelectClick()
    {
        var card = _cardData;
        CloseSelf();
        Streams.Raise(UiEvent.SelectDeckCard, card);
    }

    private void OnNextCardClick(bool isLeft)
    {
        var at = _iterableCards.FindIndex(card => card.CardId == _cardData.CardId);
        if (at < 0)
        {
            return;
        }

        // If an upgrade's animation hasn't started yet, cancel it, because it belongs to the previous card.
        StopScrolling();
        notice.End();
        var count = _iterableCards.Count;
        SetCard(_iterableCards[(at + (isLeft ? count - 1 : 1)) % count]);
        UpdateView();
    }
}
