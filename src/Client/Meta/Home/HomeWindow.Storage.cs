/*
 * Shows the stored tokens with a countdown to the next ones, the double tokens, and the keys
 * earned against a daily limit. UpdateTokensPanel works out the stored amount and alone decides
 * whether the countdown runs; CountDownToTokens only refreshes its texts every second. The keys
 * counter and the info bubble take their limit from the same player skill, so they agree.
 */
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Content.Economy;
using Kesh.Core.Text;

namespace Kesh.Client.Meta.Home;

/// <content>The player's tokens and double tokens, and today's keys that count towards the daily limit.</content>
public sealed partial class HomeWindow
{
    /// <summary>
    /// Set only while the countdown runs. OnOpen clears it so that UpdateTokensPanel can start a
    /// new one.
    /// </summary>
    private IDisposable? _countdown;

    private void UpdateTokensPanel()
    {
        var cap = userInfo.BattlePassScoresCap.Value;
        // Points that BattlePassScores already has but the wrapper doesn't are still shown as
        // stored. With a cap of 100, scores of 250, an outcome value of 240 and 30 tokens, flying
        // is 10 and the text is 40/100.
        var flying = Math.Max(0, userInfo.BattlePassScores.Value - TokenWrapper.OutcomeValue.CurrentValue);
        var stored = Math.Min(cap, flying + userInfo.Tokens.Value);
        var isEmpty = stored <= 0;
        var isCounting = stored < cap && userInfo.MoneyRegeneration[(int)MoneyId.Token].NextAppendValue.Value >= 1;
        SetText(TextRole.Storage, $"{stored}/{cap}");
        SetState(isEmpty ? StateRole.Notification : StateRole.Reset);
        // This method runs on many changes. The null check keeps a running countdown instead of
        // adding a second one.
        if (isCounting && _countdown == null)
        {
            _countdown = EverySecond(CountDownToTokens);
        }

        GetObject(ObjectRole.Countdown)!.ActiveSelf = isCounting;
        SetState(isEmpty && !userInfo.PrefsData.StorageEmptyWarningShown
            ? StateRole.StorageBubbleActive
            : StateRole.StorageBubbleInactive);
        SetState(!isCounting ? StateRole.StorageActive : isEmpty ? StateRole.StorageInactive : StateRole.Full);
        SetState(isEmpty ? StateRole.Inactive : StateRole.Active);
        if (!isCounting)
        {
            _countdown?.Dispose();
            _countdown = null;
        }

        GetObject(ObjectRole.Panel)!.ForceRebuildLayout();
    }

    private void CountDownToTokens()
    {
        var regeneration = userInfo.MoneyRegeneration[(int)MoneyId.Token];
        var span = regeneration.NextAppendTime.Value - serverTime.UtcNow;
        // The append time can pass before new regeneration data arrives. Without the limit, the
        // timer would show negative numbers.
        span = span > TimeSpan.Zero ? span : TimeSpan.Zero;
        SetText(TextRole.Balance, $"+{regeneration.NextAppendValue.Value}");
        // Uses total minutes, so hours aren't lost: 1 hour, 15 minutes and 5 seconds are shown as
        // 75:05.
        SetText(TextRole.Timer, $"{(int)span.TotalMinutes:00}:{span.Seconds:00}");
    }

    private void OnDoubleTokenChanged(int value)
    {
        SetAmount(TextRole.BonusTokenCount, value);
        SetState(value <= 0 ? StateRole.HideDoubleReward : StateRole.ShowDoubleReward);
        GetObject(ObjectRole.Panel)!.ForceRebuildLayout();
    }

    /// <summary>
    /// The limit is the value of the skill that the currency's daily limit names. It is 0 if the
    /// currency has no such limit or the player lacks the skill.
    /// </summary>
    private int GetMaxEarnedKeysPerDay() =>
        Storage.GetMoneyType((int)MoneyId.Keys)?.Behaviour is MoneyType.DailyLimitStruct { LimitSkill.Code: { } code }
        && userInfo.Skills.TryGetValue(code, out var skill) ? skill.Value : 0;

    private void UpdateKeysPanel(int shown) => SetText(TextRole.KeysCounter, $"{shown}/{GetMaxEarnedKeysPerDay()}");

    /// <summary>Explains the currency when the player clicks it.</summary>
    private void ExplainMoney(ReferenceView view, MoneyId id)
    {
        // A currency without a money type gets no click handler.
        if (Storage.GetMoneyType((int)id) is { } type)
        {
            view.OnClick(ButtonRole.MoneyInfo, () => MoneyInfoHelper.ShowMoneyInfo(view, type));
        }
    }

    private void OpenInfoBubble() => new SimpleInfoBubbleContext
    {
        Text = Storage.GetPhrase("KeysChestBubbleDesc").F(GetMaxEarnedKeysPerDay(), userInfo.Keys.Value),
        Anchor = GetObject(ObjectRole.BubbleAnchor1)!.Rect,
        TimerTitle = Storage.GetPhrase("KeysChestBubbleTimerDesc"),
        UtcTime = serverTime.UtcNow.Date.AddDays(1),
        Lootbox = FindKeysChest(),
    }.Open();

    /// <summary>Returns the chest that can be bought with keys, or null.</summary>
    private Lootboxes? FindKeysChest() =>
        Storage.MobileBankItems.Values.FirstOrDefault(static item => item.Behaviour == MobileBankItems.BehaviourE.keys)?.GetLootbox();
}
