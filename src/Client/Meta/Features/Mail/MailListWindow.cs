/*
 * Fills the scroller from the controller's list on opening and again after each MailBoxUpdated
 * event, while a click on a row goes back to the controller, which opens the letter and marks it
 * as read.
 */
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Core.Events;
using Kesh.Core.Time;

namespace Kesh.Client.Meta.Features.Mail;

/// <summary>The list of letters, starting with those that are new or have rewards to take.</summary>
[UiScreen(ScreenType.MailList)]
public sealed class MailListWindow(MailController mail, ServerTime serverTime) : Window
{
    protected override void OnOpen(object? context)
    {
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
        WhileOpened.Add(Streams.Subscribe(SyncEvent.MailBoxUpdated, UpdateView));
        UpdateView();
    }

    private void UpdateView()
    {
        SetState(mail.MailBox.Count == 0 ? StateRole.MailNoMessages : StateRole.MailShowMessages);
        var list = GetScroller(ScrollerRole.MailListScroller)!;
        list.RefreshData(() => mail.MailBox.ForEach(letter => list.AddItem(ScrollerItemRole.MailListItem, letter, UpdateMailItem)));
    }

    private void UpdateMailItem(ScrollerRow<MailInfo> row)
    {
        row.View!.OnClick(ButtonRole.OpenMessage, () => mail.OpenLetter(row.Data));
        // The row owns the cell view through WhileVisible. The view listens to this letter and to
        // a timer, so it must not outlive the time in which the row shows that letter.
        row.WhileVisible.Add(new MailListCellView(row.View!, row.Data, Storage, serverTime));
    }
}
