/*
 * Fills one reused row with a quest or a challenge task, and plays out the taking of its reward.
 * Both Init overloads go through Begin, which first ends whatever the row was still doing. A click
 * on Take only raises an event that carries a callback; when the reward is granted, OnQuestTaken
 * or OnTaskTaken hands it over and starts Leave. While the row disappears, _shown holds the action
 * that reports the update as complete. Dispose runs that action early if the row is refilled or
 * its window closes, so the report isn't lost.
 */
using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Records;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Quests;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;
using static Kesh.Client.User.Quests.QuestInfo;

namespace Kesh.Client.Meta.Features.Quests;

/// <summary>Fills a row with a quest or with a task of a challenge. Rows are reused.</summary>
public sealed class QuestWidget(
    MoneyEffect moneyEffect, AppContext appContext, UserInfo userInfo, RewardShower shower) : IDisposable
{
    /// <summary>
    /// How long the row waits for flying coins after a challenge task has paid money.
    /// </summary>
    private const float MoneySeconds = 0.5f;
    /// <summary>
    /// Differs from QuestController.RerollPlacement, so QuestController.OnVideoWatched doesn't
    /// remove the quest after a video with this placement.
    /// </summary>
    private const string VideoPlacement = "quest";

    /// <summary>Subscriptions that end when the row shows something else or its window closes.</summary>
    private CompositeDisposable _row = [];

    /// <summary>Called when the reward has been shown; null while no reward is being shown.</summary>
    private Action? _shown;

    private Storage _storage = null!;

    /// <summary>
    /// Tested when the answer to a Take click arrives, because the window may have closed in the
    /// meantime and there is then no row to animate.
    /// </summary>
    private bool IsGone => _row.IsDisposed || View.IsDestroyed;

    /// <summary>Whether the row is disappearing. The list must not be refreshed before the row is gone.</summary>
    public bool IsLeaving => _shown != null;

    /// <summary>
    /// After Init, exactly one of Quest and ChallengeTask is set. The callbacks compare it with the
    /// quest or task that was clicked, to learn whether the row has been reused since.
    /// </summary>
    public QuestInfo? Quest { get; private set; }

    public ChallengeTaskData? ChallengeTask { get; private set; }

    public ReferenceView View { get; private set; } = null!;

    /// <summary>If a reward is still being shown, continues at once as if its animation had ended.</summary>
    public void Dispose()
    {
        var shown = _shown;
        // Cleared before the call, so that IsLeaving is already false for code that the action
        // reaches, a second Dispose does nothing, and a waiting Leave skips its remaining steps.
        _shown = null;
        shown?.Invoke();
    }

    public void Init(QuestInfo quest, ReferenceView view, Storage storage)
    {
        Begin(view, storage, quest.QuestId);
        (Quest, ChallengeTask) = (quest, null);
        var record = quest.QuestStatic;
        var rewards = view.GetContainer(ContainerRole.Rewards)!;
        rewards.Clear();
        var paid = default(PaidView);
        // Afterwards, paid holds the last payment, or stays default with a null View if there is
        // none. The Take handler below captures it.
        foreach (var pay in record?.GetPay() ?? [])
        {
            paid = new PaidView(pay, rewards.AddReferenceView());
            storage.GetMoneyType((int)pay.Money)?.FillView(paid.View, pay.Count);
        }

        // Comes before the other states, because a reused view may still show those of an earlier
        // quest.
        _ = view.SetState(StateRole.Reset);
        view.SetText(TextRole.Title, record?.Title);
        view.SetText(TextRole.Description, record?.Description);
        SetIcon(record?.Icon);
        view.SetProgress(SliderRole.Progress, quest.Value, quest.Goal);
        // A quest at 3 of 5 shows both numbers; from 5 of 5 on, a fixed phrase replaces them.
        view.SetText(TextRole.Progress, quest.Value < quest.Goal ? Amount.OfGoal(quest.Value, quest.Goal) : storage.GetPhrase("QuestItem_tmp_02"));
        ShowMode(quest);
        if (quest is { IsMarkedAsViewed: false, Status: QuestStatus.Available })
        {
            _ = view.SetState(StateRole.Notification);
        }

        ShowPass(record is { IsPremium: true });
        _row.Add(AdUtils.BindVideoButtonState(appContext, view.GetButton(ButtonRole.Refresh)!));
        _row.Add(AdUtils.BindVideoButtonState(appContext, view.GetButton(ButtonRole.WatchAd)!));
        view.OnClick(ButtonRole.Refresh, () => Streams.Raise(UiEvent.RerollQuest, quest.QuestId));
        view.OnClick(ButtonRole.WatchAd, WatchVideo);
        // Bound in any status, because QuestController.TakeQuest ignores a known quest that isn't
        // complete. The callback runs only after a success; after an error the controller
        // completes the update itself.
        view.OnClick(ButtonRole.Take, () => Streams.Raise<(int, Action?)>(
            UiEvent.TakeQuest, (quest.QuestId, () => OnQuestTaken(quest, paid))));
    }

    public void Init(ChallengeTaskData task, ReferenceView view, Storage storage)
    {
        Begin(view, storage, task.Proto);
        (Quest, ChallengeTask) = (null, task);
        _ = view.SetState(StateRole.Ready);
        // The first task has no previous one, so the pattern fails on null and the task is open.
        var isLocked = task.PrevTask is { IsCompletedOrFinished: false };
        _ = view.SetState(task.IsCompleted ? StateRole.Complete : isLocked ? StateRole.Locked : StateRole.Active);
        // An open task counts as viewed as soon as a row shows it. A locked or completed one keeps
        // the value it had.
        task.IsViewed |= !task.IsCompleted && !isLocked;
        ShowTaskReward(view.GetInnerRef(InnerRefRole.RewardItem)!, task.Proto.Reward);
        SetIcon(task.Proto.TaskId?.Icon);
        view.SetText(TextRole.Description, task.Title);
        view.SetProgress(SliderRole.Progress, task.Value, task.Goal);
        view.SetText(TextRole.Progress, Amount.OfGoal(task.Value, task.Goal));
        if (task.Proto.Reward is { Data: not Bonus.BonusMoney } reward)
        {
            view.OnClick(ButtonRole.Info, () => reward.ShowInfoPopup(view, userInfo));
        }

        if (task.IsCompleted)
        {
            view.OnClick(ButtonRole.Take, () => Streams.Raise(
                UiEvent.ChallengeFinishTask, new ChallengeFinishTaskInfo(task, bonuses => OnTaskTaken(task, bonuses))));
        }
    }

    private void Begin(ReferenceView view, Storage storage, object content)
    {
        // Must run before the fields change, so that a reward still being shown for the old
        // content is completed first.
        Dispose();
        (View, _storage, _row) = (view, storage, view.WhileShown);
        view.Node.GetInChildren<Glide>(includeInactive: true)!.Content = content;
    }

    private void SetIcon(string? icon)
    {
        if (!string.IsNullOrEmpty(icon))
        {
            View.SetImage(ImageRole.Icon, icon);
        }
    }

    /// <summary>
    /// Shows what the player can do here: watch a video, take the reward, replace the quest, or nothing.
    /// </summary>
    private void ShowMode(QuestInfo quest)
    {
        var isOpen = quest.Status == QuestStatus.Available;
        // A quest whose goal is to watch a video offers just that, and never a replacement.
        if (isOpen && quest.QuestStatic is { Target.DataIsADVIDEO: true })
        {
            _ = View.SetState(StateRole.Watchable);
            return;
        }

        // A quest can be replaced once at most: QuestController creates the replacement with
        // Rerolled set to 1.
        var canSwap = isOpen && quest is { Rerolled: 0, QuestStatic: { RerollUnavailable: false, Type.RerollAvailable: true } };
        // The first matching arm wins. A complete premium quest of a player without premium fails
        // the second arm and ends in the last, so it doesn't offer its reward.
        _ = View.SetState(quest.Status switch
        {
            _ when canSwap => StateRole.Upgradable,
            QuestStatus.Complete when quest.QuestStatic is not { IsPremium: true } || userInfo.WithPremium => StateRole.Reward,
            QuestStatus.Finished => StateRole.Unlocked,
            _ => StateRole.Trials,
        });
        if (quest.Status == QuestStatus.Finished)
        {
            // Overrides the progress that Init has set, so a finished quest has a full bar
            // whatever its value is.
            View.SetProgress(SliderRole.Progress, 1f, 1f);
        }
    }

    private void ShowPass(bool isPremium)
    {
        // Runs after ShowMode, so for a premium quest without premium, Locked is set on top of the
        // state chosen there.
        _ = View.SetState(isPremium ? StateRole.PremiumBP : StateRole.NonPremiumBP);
        if (!isPremium || userInfo.WithPremium)
        {
            return;
        }

        _ = View.SetState(StateRole.Locked);
        View.OnClick(ButtonRole.Overlay, () =>
        {
            // Read at the click and not when the row is filled, so a change in between counts.
            if (!_storage.MobileBank.BankDisabledForAll)
            {
                ScreenType.PremiumPassOffer.Open();
            }
        });
    }

    private void ShowTaskReward(ReferenceView view, Bonus? reward)
    {
        // Only cards and money with a known type are filled in here; for other rewards, or none,
        // the view is left alone.
        switch (reward?.Data)
        {
            case Bonus.BonusCard card:
                // A specific card shows its own rarity. Otherwise the rarity is looked up for this
                // player, and Common is used if none is found.
                _ = view.SetState((card.CardId?.Rarity ?? _storage.FindRandomRarity(card.Rarity, userInfo))?.GetStateRole() ?? StateRole.Common);
                view.SetText(TextRole.Count, card.CountText);
                view.OnClick(ButtonRole.MoneyInfo, card.ShowPopup);
                break;
            case Bonus.BonusMoney { MoneyType: { } type } money:
                type.FillView(view, money.Money);
                break;
        }
    }

    private void WatchVideo()
    {
        var quest = userInfo.Quests.Values.FirstOrDefault(static quest => quest.QuestStatic is { Target.DataIsADVIDEO: true });
        if (quest != null)
        {
            Streams.Raise(UiEvent.ShowAdForQuestReroll, new QuestRerollContext(VideoPlacement, quest.QuestId));
        }
    }

    /// <summary>
    /// Called when the server has given the reward. The window may be closed by now, or the row may show another quest.
    /// </summary>
    private void OnQuestTaken(QuestInfo quest, PaidView paid)
    {
        // Done before the checks below, so the player gets the reward even if the row is gone.
        if (paid.Pay.Reward is { } reward)
        {
            Streams.Raise(UiEvent.ClientHandlerAddUserBonus, reward);
        }

        // With no row to animate, the update is completed at once. Each successful take must raise
        // QuestsUpdateComplete once, since QuestController holds back QuestsUpdated until its
        // count is back at 0.
        if (Quest != quest || IsGone || IsLeaving)
        {
            Streams.Raise(UiEvent.QuestsUpdateComplete);
            return;
        }

        if (paid.View != null)
        {
            var currency = paid.Pay.Money == MoneyId.Token ? CurrencyType.Token : CurrencyType.DoubleToken;
            paid.View.RunEmitter(currency, AnchorType.UpToken, paid.Pay.Count);
            ShowMoney(paid.Pay.Money, paid.Pay.Count);
        }

        Leave(static () => Streams.Raise(UiEvent.QuestsUpdateComplete), wait: 0f);
    }

    private void OnTaskTaken(ChallengeTaskData task, List<BonusInfo> bonuses)
    {
        // Give the player the rewards before the animation, because the shown amount counts up to what they have.
        Streams.Raise(UiEvent.ClientHandlerAddUserBonusList, bonuses);
        // Null for a card, a chest or a missing reward. Money is shown by flying coins, and the
        // others by a popup.
        var money = task.Proto.Reward?.Data as Bonus.BonusMoney;
        Action complete = () => Streams.Raise(SyncEvent.ChallengeUpdateComplete, task.Stage);
        if (money == null && bonuses.Count > 0)
        {
            // The lambda needs this copy. It would otherwise capture the variable complete, which
            // by then refers to the lambda itself, and closing the popup would open it again
            // instead of reporting the update.
            var after = complete;
            complete = () => shower.Show(new RewardContext(bonuses, _storage)
            {
                LootboxId = task.Proto.Reward?.Data is Bonus.BonusLootbox { LootboxId: { } chest } ? chest.Id : 0,
                OnClose = after,
            });
        }

        // The rewards popup still opens if the row is gone; only the row's own animation is
        // skipped.
        if (ChallengeTask != task || IsGone || IsLeaving)
        {
            complete();
            return;
        }

        if (money?.MoneyType is { } type)
        {
            View.RunEmitter(money, CurrencyType.Token, CurrencyType.DoubleToken);
            ShowMoney(MoneyIdExt.GetMoneyId(type.Code), money.Money);
        }

        // Without money there are no coins to wait for, so the popup follows as soon as the row
        // has left.
        Leave(complete, money == null ? 0f : MoneySeconds);
    }

    private void ShowMoney(MoneyId money, int count) =>
        moneyEffect.Show(View.Node.GetInParents<Window>()!, View.GetButton(ButtonRole.Take)!.Button.Node.Rect!.WorldBox.Center, money, count);

    private void Leave(Action shown, float wait)
    {
        // Set before anything is awaited, so IsLeaving is true when Leave returns and the window
        // doesn't refill the list. Run compares the field with its own action after each wait, and
        // stops once Dispose has cleared it.
        _shown = shown;
        Run().Forget("#ui# A row of the quests leaves");

        async Task Run()
        {
            // The last row stays while its coins fly, and keeps its place until the list changes. Otherwise, the player
            // would look at an empty list until the next reward opens.
            var isLast = View.Node.Parent!.Children.Count(static row => row.ActiveSelf) == 1;
            if (isLast && wait > 0f)
            {
                _ = View.SetState(StateRole.Collected);
                await Waits.WaitSeconds(wait);
            }

            if (_shown == shown)
            {
                await View.SetState(StateRole.Disappear);
            }

            // Other rows close the gap first and wait for the coins afterwards. With 0.5 seconds
            // of coins, the last row thus waits before it disappears, and any other row after it.
            if (_shown == shown && !isLast)
            {
                moneyEffect.FadeOut();
                Glide.Rearrange(View.Node.Parent!.Rect!, () => View.Node.ActiveSelf = false);
                await Waits.WaitSeconds(wait);
            }

            if (_shown == shown)
            {
                // Runs the action, which leads to the refresh of the list.
                Dispose();
            }
        }
    }

    /// <summary>
    /// View is null if the quest pays nothing, which OnQuestTaken checks before it lets coins fly.
    /// </summary>
    private readonly record struct PaidView(QuestRecords.QuestPay Pay, ReferenceView View);
}
