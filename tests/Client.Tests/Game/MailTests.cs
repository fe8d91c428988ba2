using Kesh.Client.App.Scenes;
using Kesh.Client.Meta.Features.Mail;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;

namespace Kesh.Client.Tests.Game;

/// <summary>The mailbox, by its buttons.</summary>
public sealed class MailTests : GameFixture
{
    private MailController Mail => Stage.Root.GetInChildren<SceneLevel>()!.Level!.Get<MailController>();

    private List<MailInfo> Letters => Mail.MailBox;

    [Fact]
    public void A_letter_is_read_emptied_once_and_thrown_away()
    {
        StartAtHome();
        var letter = Letters.First(static letter => letter.BonusList.Count > 0);
        var (gold, gems) = (User.Gold.Value, User.Gems.Value);
        OpenFirst();
        Assert.True(letter.IsOpened.Value && letter.NeedsAttention);
        var take = WaitFor(ScreenType.MailMessage).GetButton(ButtonRole.Take)!;
        Click(take, ButtonRole.Take);
        Mail.TakeReward(letter, null);
        Until(() => letter.IsEarned.Value, "the letter's gifts");
        Assert.Equal((gold + 200, gems + 30), (User.Gold.Value, User.Gems.Value));

        // Who touches twice doesn't throw it away by that.
        Click(WaitFor(ScreenType.MailMessage).GetButton(ButtonRole.Remove)!, ButtonRole.Remove);
        Assert.Contains(letter, Letters);
        StepSeconds(2f);

        // What is taken may go; a letter whose gifts wait has no such button.
        Press(ScreenType.MailMessage, ButtonRole.Remove);
        WaitFor(ScreenType.MailList);
        Assert.DoesNotContain(letter, Letters);

        HearAll();
        EndGame();
        StartAtHome();
        Assert.DoesNotContain(Letters, other => other.LetterId == letter.LetterId);
        Assert.Equal((gold + 200, gems + 30), (User.Gold.Value, User.Gems.Value));
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_letter_that_runs_out_closes_itself()
    {
        StartAtHome();
        OpenFirst();
        Pass(TimeSpan.FromDays(31));
        WaitFor(ScreenType.MailList);
        Assert.Empty(Errors);
    }

    private void OpenFirst()
    {
        ScreenType.MailList.Open();
        Step(2);
        var row = WaitFor(ScreenType.MailList).GetScroller(ScrollerRole.MailListScroller)!.Scroller.ShownCells[0];
        StepSeconds(0.5f);
        Click(row.Node.Get<ReferenceView>()!.GetButton(ButtonRole.OpenMessage)!, ButtonRole.OpenMessage);
        WaitFor(ScreenType.MailMessage);
        StepSeconds(0.5f);
    }
}
