using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Core.Time;
using Kesh.Net.Login;

namespace Kesh.Client.Meta.Home;

/// <content>
/// The buttons that start battles, the hint to press one, the rewards from battles, and the announcement of
/// maintenance.
/// </content>
public sealed partial class HomeWindow
{
    /// <summary>Whether the hint was shown since home was loaded. It is shown only once.</summary>
    private bool _fightHintShown;

    private bool _tutorialDialogShown;

    private bool IsPveAvailable => userInfo.AvailCards.Count >= Storage.AdventureSettings.MinDeckSize;

    private static void StartFight(FightMode mode) => Streams.Raise(UiEvent.FightButtonClick, mode);

    private void TryOpenPve()
    {
        if (IsPveAvailable)
        {
            Streams.Raise(UiEvent.AdventureModeButtonClick);
        }
        else
        {
            notice.Show(
                GetObject(ObjectRole.MountPoint)!.Rect!,
                Storage.GetPhrase("pveLockedHint").F(Storage.AdventureSettings.MinDeckSize));
        }
    }

    private void UpdatePvePanel()
    {
        SetState(IsPveAvailable ? StateRole.CoopUnlocked : StateRole.CoopLocked);
        UpdateVideoAdWidgets();
    }

    private void ShowMatchingWarning() => new SimpleInfoBubbleContext
    {
        Text = Storage.GetPhrase("Popup_Message_tmp_00"),
        Anchor = GetObject(ObjectRole.BubbleAnchor)!.Rect,
        InCenter = true,
    }.Open();

    private void UpdateHint()
    {
        // The hint appears only once, so wait until no popup can cover it.
        var fights = userInfo.FightsCount.Value;
        var isAllowed = !popups.IsActive && !_tutorialDialogShown && appContext.TopScreen.Value == ScreenType.Home
            && tutorialManager.AllowHandOnHome(userInfo.TutorialPhaseIndex.Value)
            && fights < Storage.GameSettings.HighlightFightsCount && userInfo.PrefsData.LastHighlightedFightNumber < fights;
        if (!isAllowed)
        {
            SetState(StateRole.HideHint);
        }
        else if (!_fightHintShown)
        {
            _fightHintShown = true;
            SetState(StateRole.HintFight);
        }
    }

    private void OnTopScreenChanged(ScreenType screen)
    {
        _tutorialDialogShown = screen == ScreenType.TutorialDialog;
        UpdateHint();
    }

    private void OnBaseScreenTouch()
    {
        var (prefs, fights) = (userInfo.PrefsData, userInfo.FightsCount.Value);
        if (_fightHintShown && prefs.LastHighlightedFightNumber < fights)
        {
            prefs.LastHighlightedFightNumber = fights;
            Streams.Raise(UiEvent.SaveUserPrefs);
            SetState(StateRole.HideHint);
        }

        if (!prefs.StorageEmptyWarningShown)
        {
            prefs.StorageEmptyWarningShown = true;
            userInfo.SavePrefs();
            SetState(StateRole.StorageBubbleInactive);
        }
    }

    /// <summary>
    /// Lets the rewards of the latest battle or adventure run fly to their counters. Popups and the tutorial wait for
    /// them.
    /// </summary>
    private void EmitRewards()
    {
        var rewards = fightRewards.Get();
        for (var i = 0; i < rewards.Count; i++)
        {
            // Let the display start at the amount before this reward. The player already has all rewards, so subtract
            // this one and all later ones of the same currency.
            var reward = rewards[i];
            var amount = rewards.Skip(i).Where(other => other.Type == reward.Type).Sum(static other => other.Count);
            var source = reward.Type switch
            {
                CurrencyType.DoubleToken => GetInnerRef(InnerRefRole.DoubleToken)!,
                CurrencyType.Token => GetInnerRef(InnerRefRole.RewardItem)!,
                _ => Refs,
            };
            source.RunEmitter(reward.Type, reward.Type == CurrencyType.DoubleToken ? AnchorType.Token : (AnchorType)reward.Type, amount);
        }

        if (rewards.Count > 0)
        {
            popups.WaitForRewards(() => flyOuts.IsRunning);
        }

        fightRewards.Clear();
    }

    /// <summary>
    /// Shows a countdown to announced maintenance, or opens the window for maintenance that has started.
    /// </summary>
    private void UpdateTechWorks()
    {
        if (FindTechWorks() is { IsMaintenance: true } active && active.TechWorksStarted(serverTime.UtcNow))
        {
            ScreenType.TechWorks.Open();
            return;
        }

        // Maintenance can be announced, moved or called off while the player is at home. The game learns about it when
        // it logs in again.
        var sign = GetButton(ButtonRole.TechWorks)!.Button.Node;
        EverySecond(() =>
        {
            if (FindTechWorks() is not { } announced)
            {
                sign.ActiveSelf = false;
                return;
            }

            SetState(StateRole.TechWorks);
            SetTimeLeft(TextRole.TimerTechWorks, DateTimeUtils.CreateFromUnixTime(announced.TechWorksStartTimestamp) - serverTime.UtcNow);
        });

        Session? FindTechWorks() => sessionManager.Session is { } session && !session.TechWorksFinished(serverTime.UtcNow) ? session : null;
    }
}
