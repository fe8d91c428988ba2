/*
 * Fills the window from the letter in the context and redraws the rewards whenever the letter's
 * IsEarned changes. Taking and deleting go through MailController, so this class changes no mail
 * data itself. The controller reports back in two ways: a callback after a successful request for
 * the rewards, and the MailBoxUpdated event, on which the window closes if its letter is no longer
 * in the list.
 */
using System.Globalization;
using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Core.Time;
using R3;

namespace Kesh.Client.Meta.Features.Mail;

/// <summary>Shows a letter and its rewards.</summary>
[UiScreen(ScreenType.MailMessage)]
public sealed class MailMessageWindow(UserInfo userInfo, MailController mail, ServerTime serverTime) : Window
{
    /// <summary>
    /// Time after taking the rewards during which the letter can't be deleted. The button for deleting replaces the
    /// button for taking, so a double-click would hit both.
    /// </summary>
    private static readonly TimeSpan SecondTouch = TimeSpan.FromSeconds(1);

    /// <summary>Number of rewards in one row. A letter with more rewards shows two rows at a time.</summary>
    private const int GiftsInRow = 4;

    /// <summary>Maximum number of rewards that are shown large.</summary>
    private const int LargeGifts = 2;

    private MailInfo _mailInfo = null!;
    /// <summary>
    /// Server time from which deleting is allowed. It starts at the minimum on each opening, so a
    /// letter whose rewards were taken earlier can be deleted at once.
    /// </summary>
    private DateTime _removableFrom;

    protected override void OnOpen(object? context)
    {
        (_mailInfo, _removableFrom) = (((MailMessageContext)context!).Letter, DateTime.MinValue);
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
        OnClick(ButtonRole.Take, OnTakeReward);
        OnClick(ButtonRole.Remove, OnRemoveLetter);
        if (Storage.Mailings.TryGetValue(_mailInfo.MailProtoId, out var mailing))
        {
            SetText(TextRole.MessageItemTitle, mailing.Title);
            // The order of the cases matters: a positive Place wins even if Day is set too. With
            // Place 3, the 3 goes into the text's placeholder. Otherwise a Day after the Unix
            // epoch is inserted as a local date, and without either the text stays as it is.
            SetText(TextRole.MessageBodyText, _mailInfo switch
            {
                { Place: > 0 and var place } => mailing.Text.F(place),
                { Day: var day } when day > DateTime.UnixEpoch => mailing.Text.F(day.ToLocalTime().ToString("dd'.'MM'.'yyyy", CultureInfo.InvariantCulture)),
                _ => mailing.Text,
            });
        }

        WhileOpened.Add(_mailInfo.IsEarned.Subscribe(_ => UpdateReward()));
        // Subscribing delivers the current value first, which Skip(1) drops. So only a change
        // while the window is open starts the delay for deleting and the dissolve, not the opening
        // of a letter that was already earned.
        WhileOpened.Add(_mailInfo.IsEarned.Skip(1).Subscribe(_ =>
        {
            _removableFrom = serverTime.UtcNow + SecondTouch;
            Stage.Dissolve.Begin();
        }));
        WhileOpened.Add(Streams.Subscribe(SyncEvent.MailBoxUpdated, CheckMailDeleted));
        var countdown = new MailCountdown(Refs, _mailInfo, serverTime);
        // The time may turn red while there is something to lose, or if the letter has no rewards
        // at all. Once the rewards are taken, the countdown no longer changes its colour.
        EverySecond(() => countdown.Update(canBeRed: _mailInfo.BonusList.Count == 0 || !_mailInfo.IsEarned.Value));
        Rect.RebuildLayout();
    }

    private void UpdateReward()
    {
        var isEarned = _mailInfo.IsEarned.Value;
        SetState(_mailInfo.BonusList.Count == 0 ? StateRole.MailImportantIcon : StateRole.MailEnvelopeIcon);
        SetState(_mailInfo.BonusList.Count == 0 || isEarned ? StateRole.Collected : StateRole.Collectable);
        // For example, 5 rewards give Long, 3 or 4 give Short, and 2 or fewer give Small. The
        // larger limit must be tested first, as 5 is also greater than LargeGifts.
        SetState(_mailInfo.BonusList.Count switch { > GiftsInRow => StateRole.Long, > LargeGifts => StateRole.Short, _ => StateRole.Small });
        GetContainer(ContainerRole.Items)!.FillWithItems(_mailInfo.BonusList, (view, reward) =>
        {
            reward.BonusProto.InitView(view, userInfo, isLootboxOpened: isEarned);
            view.SetState(isEarned ? StateRole.Collected : StateRole.Collectable);
            view.OnClick(ButtonRole.Select, () => OnRewardClick(view, reward));
        });
    }

    private void OnRewardClick(ReferenceView view, BonusInfo reward)
    {
        // An emoji plays its animation even after the rewards are taken. The other rewards explain
        // themselves only until then.
        if (reward.BonusElementsType == Bonus.BonusElementsE.Emoji)
        {
            view.GetInnerRef(InnerRefRole.SelectedEmoji)?.SetState(StateRole.IdleAnimation);
        }
        else if (!_mailInfo.IsEarned.Value)
        {
            reward.BonusProto.ShowInfoPopup(view, userInfo);
        }
    }

    private void OnTakeReward()
    {
        // The server's reply can come after this window has closed or shows another letter, so the
        // callback uses the letter and the Closed token from the time of the click instead of
        // reading them later.
        var (letter, closed) = (_mailInfo, Closed);
        mail.TakeReward(letter, () =>
        {
            // This is the counterpart of the test in MailController.TakeReward, which opens a
            // reward window if at least one reward can't fly. Change both together, or the player
            // sees both effects or neither.
            if (!closed.IsCancellationRequested && letter.BonusList.TrueForAll(static bonus => bonus.BonusProto.CanFly()))
            {
                LetMoneyFly(letter);
            }
        });
    }

    private void OnRemoveLetter()
    {
        if (serverTime.UtcNow >= _removableFrom)
        {
            mail.RemoveLetter(_mailInfo);
        }
    }

    private void LetMoneyFly(MailInfo letter)
    {
        // Zip pairs items and rewards by position, so inactive items must be dropped first;
        // otherwise a reward could start from the wrong item.
        foreach (var (item, reward) in GetContainer(ContainerRole.Items)!.Instances.Where(static item => item.IsActive).Zip(letter.BonusList))
        {
            var view = item.Get<ReferenceView>()!;
            if (reward.DataAs<Bonus.BonusMoney>() is { } money)
            {
                view.RunEmitter(money, CurrencyType.Keys, CurrencyType.Token, CurrencyType.EventPoints, CurrencyType.DoubleToken);
            }
            else
            {
                view.RunEmitterInPlace(CurrencyType.Token);
            }
        }
    }

    /// <summary>Closes the window when the letter was deleted or has expired.</summary>
    private void CheckMailDeleted()
    {
        if (!mail.MailBox.Exists(letter => letter.LetterId == _mailInfo.LetterId))
        {
            CloseSelf();
        }
    }
}
