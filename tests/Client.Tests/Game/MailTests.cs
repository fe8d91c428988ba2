/*
 * Drives the mailbox through its windows in a running game: taking gifts, deleting, expiry, layout
 * and the explanation of a gift. Each test begins with StartAtHome, because the mail controller is
 * looked up in the loaded level. Tests that need special letters change the controller's list or a
 * letter's gifts before they open the window that shows them. Open then leads through the list to
 * one letter's message.
 */
using System.Numerics;
using Kesh.Client.App.Scenes;
using Kesh.Client.Meta.Features.Mail;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Client.Tests.Game;

/// <summary>Uses the mailbox with its buttons.</summary>
public sealed class MailTests : GameFixture
{
    /// <summary>
    /// xUnit creates a new instance for each test, so this runs before any StartAtHome.
    /// </summary>
    public MailTests() => PutMoneyIntoLetters();

    /// <summary>
    /// Looked up again at each access, so that after a restart within a test it leads to the new
    /// game's controller.
    /// </summary>
    private MailController Mail => Stage.Root.GetInChildren<SceneLevel>()!.Level!.Get<MailController>();

    private List<MailInfo> Letters => Mail.MailBox;

    private MailInfo LetterWithGifts => Letters.First(static letter => letter.BonusList.Count > 0);

    [Fact]
    public void A_letter_gives_its_gifts_once_and_can_then_be_deleted()
    {
        StartAtHome();
        var letter = LetterWithGifts;
        var (gold, gems) = (User.Gold.Value + 200, User.Gems.Value + 30);
        Open(letter);
        Assert.True(letter.IsOpened.Value && letter.NeedsAttention);
        var take = WaitFor(ScreenType.MailMessage).GetButton(ButtonRole.Take)!;
        Click(take, ButtonRole.Take);
        // Asks for the same gifts again, right after the click. If both requests counted, gold
        // would rise by 400 instead of 200, and the comparison below would fail.
        Mail.TakeReward(letter, null);
        Until(() => letter.IsEarned.Value, "the letter's gifts");
        Assert.Equal((gold, gems), (User.Gold.Value, User.Gems.Value));

        // The player has just taken the gifts. A quick second touch must not delete the letter.
        Click(WaitFor(ScreenType.MailMessage).GetButton(ButtonRole.Remove)!, ButtonRole.Remove);
        Assert.Contains(letter, Letters);
        StepSeconds(2f);

        // The letter can be deleted a second after its gifts have been taken.
        Press(ScreenType.MailMessage, ButtonRole.Remove);
        WaitFor(ScreenType.MailList);
        Assert.DoesNotContain(letter, Letters);

        HearAll();
        EndGame();
        StartAtHome();
        // Compared by id, since the letter at hand belongs to the game that has ended.
        Assert.DoesNotContain(Letters, other => other.LetterId == letter.LetterId);
        Assert.Equal((gold, gems), (User.Gold.Value, User.Gems.Value));
        Assert.Empty(Errors);
    }

    [Fact]
    public void An_open_letter_closes_when_it_expires()
    {
        StartAtHome();
        Open(LetterWithGifts);
        // Moves the time to one second after the letter's end, which is compared as UTC.
        Pass(LetterWithGifts.DateEnd - Clock.GetUtcNow().UtcDateTime + TimeSpan.FromSeconds(1));
        WaitFor(ScreenType.MailList);
        Assert.Empty(Errors);
    }

    [Fact]
    public void In_a_wide_window_the_mailbox_ends_with_its_only_letter()
    {
        IsWide = true;
        StartAtHome();
        // Keeps only the letter at index 0. An empty mailbox would throw here, as the count would
        // be -1.
        Letters.RemoveRange(1, Letters.Count - 1);
        ScreenType.MailList.Open();
        StepSeconds(0.5f);
        var mailbox = WaitFor(ScreenType.MailList);
        var letter = mailbox.GetScroller(ScrollerRole.MailListScroller)!.Scroller.ShownCells[0].Node.Rect!;
        // The ground may be at most a fifth wider than the letter: for a letter of 500, from 500
        // to 600.
        Assert.InRange(mailbox.Node.GetInChildren<ContentGround>()!.Node.Rect!.Size.X, letter.Size.X, letter.Size.X * 1.2f);
    }

    /// <summary>Some letters contain many gifts. This one has 44.</summary>
    [Fact]
    public void All_gifts_of_a_letter_can_be_seen()
    {
        StartAtHome();
        var gifts = LetterWithGifts.BonusList;
        // Fills up with the first gift: 2 gifts would get 42 more. More than 44 would throw.
        gifts.AddRange(Enumerable.Repeat(gifts[0], 44 - gifts.Count));
        Open(LetterWithGifts);
        var items = WaitFor(ScreenType.MailMessage).GetContainer(ContainerRole.Items)!.Instances.FindAll(static item => item.IsActive);
        var area = items[0].GetInParents<ScrollArea>()!;
        Assert.Equal((44, 8), (items.Count, CountInSight()));
        // Position zero shows the end of the gifts, so the last one must now be in sight.
        area.Position = Vector2.Zero;
        Step(2);
        Assert.Equal(8, CountInSight());
        Assert.True(IsInSight(items[^1]));

        int CountInSight() => items.Count(IsInSight);

        // An item counts only if its whole box lies within the area; touching edges are allowed.
        bool IsInSight(Node item) => area.Node.Rect!.WorldBox is var frame && item.Rect!.WorldBox is var box
            && box.Min.X >= frame.Min.X && box.Min.Y >= frame.Min.Y && box.Max.X <= frame.Max.X && box.Max.Y <= frame.Max.Y;
    }

    /// <summary>Letters bring the rewards of errands that the player has forgotten to take.</summary>
    [Fact]
    public void Points_of_the_pass_in_a_letter_are_explained()
    {
        StartAtHome();
        // Must precede Open, so that the message shows this gift. It is a skill, yet the bubble
        // must carry the title of the Token money.
        LetterWithGifts.BonusList[0] = new BonusInfo(
            User.Storage, new Amf { ["choice"] = "skill", ["skill"] = Skill.BattlePassScores, ["func"] = "add", ["value"] = 20 });
        Open(LetterWithGifts);
        PressItem(ScreenType.MailMessage, ContainerRole.Items);
        Assert.Equal(User.Storage.GetMoneyType((int)MoneyId.Token)!.Title, WaitFor(ScreenType.InfoBubble).GetText(TextRole.MoneyTitle)!.Value);
    }

    private void Open(MailInfo letter)
    {
        ScreenType.MailList.Open();
        Step(2);
        var (list, place) = (WaitFor(ScreenType.MailList).GetScroller(ScrollerRole.MailListScroller)!.Scroller, Letters.IndexOf(letter));
        // Only shown rows have cells, so the list must jump to the letter before its cell can be
        // found by data index.
        list.JumpToDataIndex(place);
        Step();
        var row = list.ShownCells.First(cell => cell.DataIndex == place);
        StepSeconds(0.5f);
        Click(row.Node.Get<ReferenceView>()!.GetButton(ButtonRole.OpenMessage)!, ButtonRole.OpenMessage);
        WaitFor(ScreenType.MailMessage);
        StepSeconds(0.5f);
    }
}
