/*
 * Checks MailController against an online player: rewards, the time span in which a letter is
 * visible, and deletion. The controller is created and initialised on the player's data before
 * each test. Restarting the player shows whether a change outlived the session, and passing time
 * followed by a tick shows whether letters come and go.
 */
using Kesh.Client.Meta.Features.Mail;
using Kesh.Client.Tests.User;
using Kesh.Client.User;
using Kesh.Content.Economy;

namespace Kesh.Client.Tests.Meta.Features;

public sealed class MailControllerTests : IDisposable
{
    private readonly OnlinePlayer _online = new();
    private readonly MailController _mail;

    public MailControllerTests()
    {
        _mail = new MailController(User, _online.Time, _online.Rewards);
        _mail.Initialize();
    }

    private UserInfo User => _online.User;

    public void Dispose()
    {
        // The controller goes first because it was built on the player's data, clock and rewards.
        _mail.Dispose();
        _online.Dispose();
    }

    [Fact]
    public void The_rewards_of_a_letter_are_given_once()
    {
        // Picks a letter with money, because the amount can then be compared exactly before and
        // after.
        var letter = _mail.MailBox.First(static letter => letter.BonusList.Exists(static bonus => bonus.BonusElementsType == Bonus.BonusElementsE.Money));
        var money = letter.BonusList.Select(static bonus => bonus.DataAs<Bonus.BonusMoney>()).First(static money => money != null)!;
        var amount = User.Money[money.MoneyType!.Code];
        var expected = amount.Value + money.Money;
        var taken = 0;
        // Both calls share one counter, so a second callback would raise it to 2.
        _mail.TakeReward(letter, () => taken++);
        _mail.TakeReward(letter, () => taken++);
        Assert.Equal((1, expected), (taken, amount.Value));
        Assert.Single(_online.Sent, "getRewardLetter");
        _online.Restart();
        // Looks the amount up again after the restart instead of trusting the object held from
        // before.
        Assert.Equal(expected, User.Money[money.MoneyType!.Code].Value);
    }

    [Fact]
    public void Letters_appear_and_disappear_when_their_time_comes()
    {
        var now = _online.Time.UtcNow;
        // Empties the mailbox so that the letter added below is the only one that can change the
        // results.
        User.MailBox.Clear();
        _mail.UpdateMail();
        Assert.False(_mail.HasNewMail.Value);
        User.MailBox.Add(new MailInfo("a", 1) { DateStart = now.AddDays(60), DateEnd = now.AddDays(90) });
        _mail.UpdateMail();
        // The letter runs from day 60 to day 90. On day 59 it is still hidden, on day 60 it
        // appears, and 30 days later it is gone.
        Pass(59);
        Assert.Empty(_mail.MailBox);
        Pass(1);
        Assert.True(_mail.HasNewMail.Value);
        _mail.MailBox[0].IsOpened.Value = true;
        _mail.UpdateMail();
        Assert.False(_mail.HasNewMail.Value);
        Pass(30);
        Assert.Empty(_mail.MailBox);

        void Pass(int days)
        {
            _online.Pass(TimeSpan.FromDays(days));
            _mail.Tick();
        }
    }

    [Fact]
    public void A_deleted_letter_doesnt_come_back()
    {
        var letter = _mail.MailBox[0];
        _mail.RemoveLetter(letter);
        Assert.DoesNotContain(_mail.MailBox, known => known.LetterId == letter.LetterId);
        _online.Restart();
        Assert.DoesNotContain(_mail.MailBox, known => known.LetterId == letter.LetterId);
    }
}
