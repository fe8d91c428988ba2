using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Rewards;
using Kesh.Client.User.Shop;
using Kesh.Content.Battle;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using static Kesh.Content.Economy.Bonus;
using static Kesh.Content.Economy.MobileBankItems;

namespace Kesh.Client.Meta.Rewards;

/// <content>
/// Chests that the player opens in steps: they choose one of two cards, or replace some cards before they take them.
/// </content>
public sealed partial class RewardWindow
{
    /// <summary>The card that each view shows, for a chest in which the player can replace cards.</summary>
    private readonly Dictionary<ReferenceView, BonusInfo> _viewsToBonuses = [];

    /// <summary>Whether cards ignore clicks, because of an animation or a request to the server.</summary>
    private bool _lockCardSelecting;

    /// <summary>
    /// Whether to explain how to replace cards as soon as their animation ends. Players see the explanation once.
    /// </summary>
    private bool _isHintDue;

    /// <summary>
    /// Number of the touch that closes the explanation of how to swap cards; -1 if it hasn't been shown. This touch
    /// must not swap a card, too.
    /// </summary>
    private int _touchAfterHint = -1;

    private int BankItemId => _context.BankItem!.Id;

    private void ShowResults()
    {
        _isLocked = false;
        switch (LootboxType)
        {
            case BehaviourE.replace:
                SetReplacementView();
                break;
            case BehaviourE.choice:
                SendTakeCommand();
                break;
            default:
                ConfigureResults();
                break;
        }
    }

    private void ShowChoice(Cards card, BonusInfo entry)
    {
        _isLocked = _lockCardSelecting = true;
        SetState(StateRole.ChoiceChest);
        SetChoice(InnerRefRole.ChoiceLeftCard, card, 1);
        SetChoice(InnerRefRole.ChoiceRightCard, entry.Cards[0], 2);
        Unlock().Forget("#ui# Two cards to choose from");

        void SetChoice(InnerRefRole role, Cards choice, int index)
        {
            var view = GetInnerRef(role)!;
            SetCardView(choice, view, entry);
            view.OnClick(ButtonRole.Item, () => OnCardSelect(index, entry.Slot).Forget("#ui# Choosing a card"));
        }

        async Task Unlock()
        {
            await Waits.WaitSeconds(ChoiceLootboxDelay, Closed);
            if (LastState == StateRole.ChoiceChest)
            {
                _lockCardSelecting = false;
                await SetState(StateRole.Shake);
            }
        }
    }

    private async Task OnCardSelect(int index, int slot)
    {
        if (_lockCardSelecting)
        {
            return;
        }

        _lockCardSelecting = true;
        var closed = Closed;
        await SetState(index == 1 ? StateRole.ChoiceCardLeft : StateRole.ChoiceCardRight);
        new BankChestSelectRewardCommand(BankItemId, slot, index)
        {
            OnSuccess = reply =>
            {
                _lockCardSelecting = false;
                if (closed.IsCancellationRequested)
                {
                    return;
                }

                if (reply["data"].ContainsKey("bonusLog"))
                {
                    TakeLootbox(reply);
                }
                else
                {
                    ConfigureNextCycleStateStep();
                }
            },
            OnError = error =>
            {
                Log.Error(error);
                if (!closed.IsCancellationRequested)
                {
                    ShowResults();
                }
            },
        }.Send();
    }

    private void SendTakeCommand()
    {
        _isLocked = true;
        var closed = Closed;
        new BankChestTakeCommand(BankItemId)
        {
            OnSuccess = reply =>
            {
                if (reply.ContainsKey("data") && !closed.IsCancellationRequested)
                {
                    TakeLootbox(reply);
                }
            },
            OnError = error =>
            {
                // If the player still has the chest, it opens again when the home scene is next loaded, for example
                // after a battle.
                Log.Error(error);
                if (!closed.IsCancellationRequested)
                {
                    CloseSelf();
                }
            },
        }.Send();
    }

    private void TakeLootbox(Amf reply)
    {
        Replace(GiveLootbox(reply));
        ConfigureResults();
    }

    /// <summary>
    /// Gives the player the contents of the chest. This must not wait for an animation, because the server's next
    /// snapshot already contains them.
    /// </summary>
    private List<BonusInfo> GiveLootbox(Amf reply)
    {
        userInfo.BankLootboxesInProgress.Remove(BankItemId);
        var bonuses = userInfo.TakeRewards(reply);
        bonuses.ForEach(static bonus => Log.Info($"#bank# {bonus.BonusProto}"));
        return bonuses;
    }

    private void Replace(List<BonusInfo> bonuses)
    {
        _context.Bonuses.Clear();
        _context.AddBonuses(bonuses);
    }

    private void SetReplacementView()
    {
        _isLocked = true;
        var isFirst = _viewsToBonuses.Count == 0;
        if (isFirst)
        {
            _isHintDue = !_context.BankItem!.WasHintViewed(userInfo);
            SetState(StateRole.ReplacementChest);
            OnClick(ButtonRole.Skip, () =>
            {
                if (!_lockCardSelecting)
                {
                    _lockCardSelecting = true;
                    SendTakeCommand();
                }
            });
            OnClick(ButtonRole.MoreInfo, ShowReplacementHint);

            // If Escape has closed the explanation, the next touch may swap a card.
            WhileOpened.Add(Streams.Subscribe<AbstractInfoBubbleContext>(UiEvent.CloseInfoBubble, _ => _touchAfterHint = Stage.Pointers.TouchesBegun));
            GetContainer(ContainerRole.ReplacementChestContainer)!.FillWithItems(
                _context.Bonuses.Where(static bonus => bonus.BonusElementsType == BonusElementsE.Card),
                (view, entry) =>
                {
                    _viewsToBonuses[view] = entry;
                    Jump(view).Forget("#ui# Cards to swap");
                });
        }

        SetTextValues(
            TextRole.SkipReplacesText, InProgress?.LeftReplaceAttempts ?? 0, _context.BankItem!.GetLootbox()?.GetReplacementsCount(userInfo) ?? 0);
        foreach (var (view, entry) in _viewsToBonuses)
        {
            if (entry.DataAs<BonusCard>()?.CardId is { } card)
            {
                SetCardView(card, view, entry);
                view.OnClick(ButtonRole.Item, () => RerollCard(view, entry));
            }
        }
    }

    private void ShowReplacementHint()
    {
        _touchAfterHint = Stage.Pointers.TouchesBegun + 1;
        new SimpleInfoBubbleContext
        {
            Text = Storage.GetPhrase("RewardReplaceInfoText"),
            States = [StateRole.ArrowBottom, StateRole.ArrowRight],
            Anchor = GetObject(ObjectRole.Bubble)?.Rect,
        }.Open();
    }

    private async Task Jump(ReferenceView view)
    {
        var closed = Closed;
        _lockCardSelecting = true;
        await view.SetState(StateRole.Jump);
        if (!closed.IsCancellationRequested)
        {
            _lockCardSelecting = false;
            if (_isHintDue)
            {
                _isHintDue = false;
                _context.BankItem!.SetHintViewed(userInfo);
                ShowReplacementHint();
            }

            await view.SetState(StateRole.Shake);
        }
    }

    private void RerollCard(ReferenceView view, BonusInfo entry)
    {
        if (Stage.Pointers.TouchesBegun == _touchAfterHint)
        {
            // This click has closed the explanation. Ignore further quick clicks, because players often click twice.
            Stage.Pointers.Renew(view.Node);
            return;
        }

        if (_lockCardSelecting || InProgress is not { LeftReplaceAttempts: > 0 } chest)
        {
            return;
        }

        _lockCardSelecting = true;
        chest.LeftReplaceAttempts--;
        var closed = Closed;
        new BankChestRerollSlotCommand(BankItemId, entry.Slot)
        {
            OnSuccess = reply =>
            {
                if (!closed.IsCancellationRequested)
                {
                    OnRerolled(reply, view, entry.Slot).Forget("#ui# A swapped card");
                }
            },
            OnError = error =>
            {
                // The cards stay as they are, and the player can still take them.
                Log.Error($"#bank# error: {error}");
                _lockCardSelecting = false;
            },
        }.Send();
    }

    private async Task OnRerolled(Amf reply, ReferenceView view, int slot)
    {
        var data = reply["data"];
        var jump = Jump(view);
        if (reply.GetInt("errcode") > 0)
        {
            Log.Error($"#bank# error: #{reply.GetInt("errcode")}, {reply.GetString("err")}");
        }
        else if (data.ContainsKey("bankChest"))
        {
            var chest = new BankLootboxInfo(data["bankChest"], Storage, isPurchasedNow: true);
            userInfo.BankLootboxesInProgress[BankItemId] = chest;
            Show(chest.Bonuses);
        }
        else
        {
            // The reply contains no new cards to choose from, because this was the last replacement. The server has
            // given the player the cards.
            var closed = Closed;
            Show(GiveLootbox(reply));
            await jump;
            if (!closed.IsCancellationRequested)
            {
                ConfigureResults();
            }
        }

        void Show(List<BonusInfo> bonuses)
        {
            Replace(bonuses);
            if (_context.Bonuses.Find(bonus => bonus.BonusElementsType == BonusElementsE.Card && bonus.Slot == slot) is { } swapped)
            {
                _viewsToBonuses[view] = swapped;
            }

            SetReplacementView();
        }
    }
}
