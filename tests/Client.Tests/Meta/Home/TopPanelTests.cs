using System.Numerics;
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Meta.Features.LeagueLadder;
using Kesh.Client.Meta.Features.Mail;
using Kesh.Client.Meta.Home;
using Kesh.Client.Meta.Home.Counters;
using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Tests.Game;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Server;

namespace Kesh.Client.Tests.Meta.Home;

public sealed class TopPanelTests : GameFixture
{
    /// <summary>
    /// The purse is the counter for gold. When gold flies into it, it appears above the open window, and must leave
    /// room for the window's title and back button. In wide windows, the rewards stay free, too.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_purse_doesnt_cover_a_windows_title_and_back_button(bool isWide)
    {
        IsWide = isWide;
        StartAtHome();
        var figure = Stage.Root.GetInChildren<TopPanelWindow>()!.GetButton(ButtonRole.Gold)!.Button.Node;
        var top = figure.WorldPosition;

        // A card's window contains the purse, too. When it closes, the purse must still follow changes of size.
        ScreenType.CardPopupWithTopPanel.Open(new CardWindowContext { CardInfo = User.AvailCards[0], FullMode = true });
        ScreenType.CardPopupWithTopPanel.Close();
        var ladder = ClaimGold();
        var back = ladder.GetButton(ButtonRole.Exit)!.Button.Node;
        Until(() => figure.WorldPosition != top, "the purse");
        var purse = figure.Parent!.Rect!.WorldBox;
        var free = new List<UiRect> { back.Rect!, ladder.Node.GetInChildren<WindowHeading>()!.Title };
        if (isWide)
        {
            free.Add(ladder.GetScroller(ScrollerRole.Items)!.Scroller.Node.Rect!);
        }

        Assert.All(free, element => Assert.False(purse.Overlaps(element.WorldBox), $"The purse at {purse} covers {element.Node} at {element.WorldBox}"));

        // The player makes the window smaller or larger.
        var size = Stage.Size;
        Stage.Size = isWide ? new Vector2(562f, 1000f) : new Vector2(1600f, 900f);
        Step(2);
        Assert.All(free.Take(2), element => Assert.False(figure.Parent.Rect!.WorldBox.Overlaps(element.WorldBox)));
        Stage.Size = size;
        Step(2);

        // The purse may cover a button, such as the one for the next reward. Clicks must reach that button.
        var place = figure.Rect!.WorldBox.Center;
        Assert.Null(Stage.Pointers.Top(place)?.GetInParents<TopPanelWindow>());
        Until(() => figure.WorldPosition == top, "the purse's way home");
        Press(ScreenType.Leagues, ButtonRole.Exit);
        WaitFor(ScreenType.Home);
        Assert.NotNull(Stage.Pointers.Top(figure.Rect!.WorldBox.Center)?.GetInParents<TopPanelWindow>());
    }

    /// <summary>The player closes the letter while its gold is flying. Behind it is the mailbox.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_purse_doesnt_cover_the_mailboxs_title_and_back_button_when_a_letter_closes(bool isWide)
    {
        IsWide = isWide;
        PutMoneyIntoLetters();
        StartAtHome();
        ScreenType.MailList.Open();
        var letter = User.MailBox.First(static letter => letter.BonusList.Exists(
            static reward => reward is { BonusElementsType: Bonus.BonusElementsE.Money, BonusId: (int)MoneyId.Gold }));
        ScreenType.MailMessage.Open(new MailMessageContext(letter));
        Press(ScreenType.MailMessage, ButtonRole.Take);
        Until(() => Icons().Count > 0, "the gold");
        Strike(Key.Escape);
        Until(static () => !ScreenType.MailMessage.IsOpened(), "the mailbox");
        var (mailbox, gold) = (Window.GetWindow(ScreenType.MailList)!, GetInScene<GoldWrapper>());
        UiRect[] free = [mailbox.GetButton(ButtonRole.Exit)!.Button.Node.Rect!, mailbox.Node.GetInChildren<WindowHeading>()!.Title];
        var purse = Stage.Root.GetInChildren<TopPanelWindow>()!.GetButton(ButtonRole.Gold)!.Button.Node.Parent!.Rect!;
        Assert.True(gold.IsWaiting);
        for (; gold.IsWaiting; Step())
        {
            Assert.All(free, element => Assert.False(purse.WorldBox.Overlaps(element.WorldBox), $"The purse at {purse.WorldBox} covers {element.Node}"));
        }

        Assert.Empty(Errors);
    }

    /// <summary>Gold lands and windows close without the player's doing, while they read the hint.</summary>
    [Fact]
    public void The_hint_about_the_castle_stays_until_the_player_clicks()
    {
        StartAtHome();
        var purse = Stage.Root.GetInChildren<TopPanelWindow>()!;
        Streams.Raise(UiEvent.ShowTopPanel);
        Click(purse.GetButton(ButtonRole.CastleExp)!, ButtonRole.CastleExp);
        ScreenType.Waiting.Open();
        ScreenType.Waiting.Close();
        Stage.Size = new Vector2(1600f, 900f);
        Step(2);
        Streams.Raise(UiEvent.HideTopPanel);
        Assert.True(IsHintShown());
        Click(purse.GetButton(ButtonRole.CastleExp)!, ButtonRole.CastleExp);
        Assert.False(IsHintShown());

        bool IsHintShown()
        {
            return FindLabels(purse.Node).Exists(text => text.Text == User.Storage.GetPhrase("Home_castle_hint"));
        }
    }

    /// <summary>The player clicks so fast that the window with the rewards closes before the gold has landed.</summary>
    [Fact]
    public void The_purse_stays_until_the_gold_of_a_chest_from_the_ladder_has_landed()
    {
        StartAtHome();
        var rewards = OpenChest();
        while (ScreenType.Reward.IsOpened())
        {
            Click(rewards.GetButton(ButtonRole.Overlay)!, ButtonRole.Overlay);
            StepSeconds(0.2f);
        }

        var (purse, gold) = (Stage.Root.GetInChildren<TopPanelWindow>()!, GetInScene<GoldWrapper>());
        var back = ScriptedHand.PlaceOf(Window.GetWindow(ScreenType.Leagues)!.GetButton(ButtonRole.Exit)!.Button.Node);
        Assert.True(gold.IsWaiting);
        while (gold.IsWaiting)
        {
            Assert.True(purse.Node.Get<Canvas>()?.HasOrder);
            Assert.False(Stage.Pointers.Top(back)?.IsUnder(purse.Node));
            Step();
        }

        StepSeconds(1f);
        Assert.Null(purse.Node.Get<Canvas>());
        Assert.Empty(Errors);
    }

    /// <summary>The player closes the window with the rewards while the purse is fading out.</summary>
    [Fact]
    public void The_purse_doesnt_come_back_for_a_moment_after_the_gold_has_landed()
    {
        StartAtHome();
        var rewards = OpenChest();
        for (var gold = GetInScene<GoldWrapper>(); !gold.IsWaiting; StepSeconds(0.2f))
        {
            Click(rewards.GetButton(ButtonRole.Overlay)!, ButtonRole.Overlay);
        }

        var purse = Stage.Root.GetInChildren<TopPanelWindow>()!;
        Until(() => purse.LastState == StateRole.Hide, "the end of the flight");
        Click(rewards.GetButton(ButtonRole.Overlay)!, ButtonRole.Overlay);
        Assert.False(ScreenType.Reward.IsOpened());
        Assert.Null(purse.Node.Get<Canvas>());
        Assert.Empty(Errors);
    }

    /// <summary>Without the window's title, the purse returns to its usual place at once.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Flying_gold_follows_the_purse_if_the_player_closes_the_window(bool isWide)
    {
        IsWide = isWide;
        StartAtHome();
        var purse = Stage.Root.GetInChildren<TopPanelWindow>()!.GetButton(ButtonRole.Gold)!.Button.Node;
        var top = purse.WorldPosition;
        ClaimGold();
        Until(() => Icons().Count > 0, "the gold");
        Assert.NotEqual(top, purse.WorldPosition);
        var last = Icons()[^1];
        Press(ScreenType.Leagues, ButtonRole.Exit);
        Until(() => !ScreenType.Leagues.IsOpened(), "home");
        var gold = GetInScene<GoldWrapper>();
        Assert.Equal((top, true), (purse.WorldPosition, gold.IsWaiting));
        Until(() => !gold.IsWaiting, "the landing");
        Assert.True(purse.Rect!.WorldBox.Contains(last.WorldPosition), $"Gold lands at {last.WorldPosition}, but the purse is at {purse.Rect!.WorldBox}");
        Assert.Empty(Errors);
    }

    /// <summary>Otherwise, gold would fly over the new window to a purse that is behind it.</summary>
    [Fact]
    public void Flying_gold_disappears_behind_a_window_that_opens_and_counts_at_once()
    {
        StartAtHome();
        ClaimGold();
        Until(() => Icons().Count > 0, "the gold");
        var gold = GetInScene<GoldWrapper>();
        ScreenType.Waiting.Open();
        StepSeconds(0.3f);
        ScreenType.Waiting.Close();
        Step();
        Assert.NotEmpty(Icons());
        Assert.NotEqual(User.Gold.Value, gold.Value.CurrentValue);
        ScreenType.Quests.Open();
        Assert.Empty(Icons());
        Assert.Equal(User.Gold.Value, gold.Value.CurrentValue);
        Step();
        Assert.Null(Stage.Root.GetInChildren<TopPanelWindow>()!.Node.Get<Canvas>());
        Assert.Empty(Errors);
    }

    /// <summary>An offer may open by itself while the purse is visible. The purse must not cover its title.</summary>
    [Fact]
    public void A_window_that_opens_while_gold_is_flying_is_above_the_purse()
    {
        StartAtHome();
        var purse = Stage.Root.GetInChildren<TopPanelWindow>()!.Node;
        Streams.Raise(UiEvent.ShowTopPanel);
        Assert.True(purse.Get<Canvas>()?.HasOrder);
        var groups = new List<AlphaGroup>();
        purse.GetAllInChildren(groups);
        Assert.All(groups, static group => Assert.Equal(1f, group.Alpha));

        // More gold takes off before the first has landed.
        Streams.Raise(UiEvent.ShowTopPanel);
        Streams.Raise(UiEvent.HideTopPanel);
        StepSeconds(0.5f);
        Assert.True(purse.Get<Canvas>()?.HasOrder);
        ScreenType.Waiting.Open();
        Step();
        Assert.True(purse.Get<Canvas>()?.HasOrder);
        ScreenType.Settings.Open();
        Step();
        Assert.Null(purse.Get<Canvas>());
        ScreenType.Settings.Close();
        Streams.Raise(UiEvent.ShowTopPanel);
        Streams.Raise(UiEvent.HideTopPanel);
        Assert.True(purse.Get<Canvas>()?.HasOrder);
        Streams.Raise(UiEvent.HideTopPanel);
        Assert.Null(purse.Get<Canvas>());
        Assert.Empty(Errors);
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    private List<Node> Icons() => [.. GetInScene<RewardAnchors>().Root!.Node.Children.Where(static icon => icon.ActiveSelf)];

    /// <summary>Opens a chest from the ladder. Returns the window with the rewards.</summary>
    private Window OpenChest()
    {
        ReachReward(static reward => reward.DataAsLootbox != null);
        Press(ScreenType.Home, ButtonRole.League);
        var chest = WaitFor(ScreenType.Leagues).GetScroller(ScrollerRole.Items)!.Data.OfType<ScrollerRow<Data>>()
            .First(static row => row.Data is LootboxData { Collectable: true });
        StepSeconds(0.5f);
        Click(chest.View!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
        return WaitFor(ScreenType.Reward);
    }

    /// <summary>Takes a reward in gold from the ladder, whose window stays open.</summary>
    private Window ClaimGold()
    {
        ReachReward(static reward => reward.DataAsMoney?.MoneyType?.Code == (int)MoneyId.Gold);
        Press(ScreenType.Home, ButtonRole.League);
        var ladder = WaitFor(ScreenType.Leagues);
        StepSeconds(0.5f);
        var pennies = ladder.GetScroller(ScrollerRole.Items)!.Data.OfType<ScrollerRow<Data>>()
            .First(static row => row.Role == ScrollerItemRole.Money && row.Data.Collectable);
        Click(pennies.View!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
        return ladder;
    }

    /// <summary>Gives the player the rating for the first reward of this kind.</summary>
    private void ReachReward(Predicate<Bonus> isRight)
    {
        var rating = User.Storage.SortedLeagues[0].RatingRewards.Find(reward => isRight(reward.Bonus!.Elements[0].Data))!.Rating;
        RunCommands($"set_rating {rating}");
        Until(() => User.RatingMax.Value == rating, "the rating");
    }
}
