using System.Diagnostics;
using System.Numerics;
using Kesh.Client.DevTools;
using Kesh.Client.Meta.Bank;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Content.Economy;
using Kesh.Engine.Tree;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>The bank as a player uses it: what he buys is his, also after a restart, and costs what it said.</summary>
public sealed class BankTests : GameFixture
{
    private BankWindow Bank => (BankWindow)Window.GetWindow(ScreenType.Bank)!;

    private ReferenceView DailyOffers => Bank.GetInnerRef(InnerRefRole.DailyOffers)!;

    [Fact]
    public void What_is_bought_by_its_buttons_is_there_after_a_restart()
    {
        StartRich();

        // Free, at the first touch.
        GoTo(BankSection.DailyOffers);
        var free = User.DailyOffers.Index().First(entry => User.Storage.Offers[entry.Item.OfferId].PriceAsInGame is { Data.Money: 0 }).Index;
        Touch(DailyOffers, ContainerRole.DailyOffers, free);
        Until(() => User.DailyOffers[free].IsBought, "the gift");
        FinishRewards();

        var after = (User.Gold.Value, User.Gems.Value, User.Keys.Value, CountCards());
        EndGame();
        StartAtHome();
        Assert.Equal(after, (User.Gold.Value, User.Gems.Value, User.Keys.Value, CountCards()));
        Assert.True(User.DailyOffers[free].IsBought);
        Assert.Empty(Errors);
    }

    [Fact]
    public void It_opens_where_the_player_wants_to_go_and_takes_no_memory_at_rest()
    {
        StartRich();
        var first = Stopwatch.StartNew();
        GoTo(BankSection.Gems);
        Assert.True(IsInSight(Bank.Gems!.WorldBox.Center));
        MainMenuTabs.Home.Activate();
        WaitFor(ScreenType.Home);
        StepSeconds(1f);

        // Nobody says where to: the gift of the day waits.
        first.Restart();
        MainMenuTabs.Bank.Activate();
        Loop.Step(1f / 60f);
        TestContext.Current.SendDiagnosticMessage($"The bank opens in {first.Elapsed.TotalMilliseconds:F1} ms");
        WaitFor(ScreenType.Bank);
        StepSeconds(1f);
        Assert.True(IsInSight(Bank.DailyOffers!.WorldBox.Center));

        Measure(120, 0f);
        var atRest = Measure(50, 0f);
        TestContext.Current.SendDiagnosticMessage($"At rest {atRest} bytes, scrolling {Measure(50, 20f)}");
        Assert.InRange(atRest, 0, 512);
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    private bool IsInSight(Vector2 place)
    {
        var view = Bank.Scroll!.Node.Rect!.WorldBox;
        return place.Y >= view.Min.Y && place.Y <= view.Max.Y;
    }

    private void StartRich()
    {
        StartAtHome();
        var prepared = CommandLine.Run(["set_rating 2500", "set_money 1 5000", "set_money 4 30"]);
        Until(() => prepared.IsCompleted && User.Gems.Value == 5000 && User.Keys.Value == 30, "money");
    }

    private void GoTo(BankSection section)
    {
        MainMenuTabs.Home.Activate();
        WaitFor(ScreenType.Home);
        StepSeconds(0.5f);
        MainMenuTabs.Bank.Activate(new MainMenuTabsEx.BankMenuTabContext { Section = section });
        WaitFor(ScreenType.Bank);
        StepSeconds(1f);
    }

    private void Touch(ReferenceView at, ContainerRole role, int index)
    {
        var cell = at.GetContainer(role)!.Instances.Where(static item => item.IsActive).ElementAt(index).Get<ReferenceView>()!;
        Click(cell.GetButton(ButtonRole.Select)!, ButtonRole.Select);
    }

    private void FinishRewards()
    {
        StepSeconds(1f);
        if (ScreenType.Reward.IsOpened())
        {
            LookAtRewards();
        }
    }

    private int CountCards() => User.AvailCards.Sum(static card => card.Count);

    /// <summary>In bytes.</summary>
    private long Measure(int frames, float step)
    {
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < frames; i++)
        {
            if (step != 0f)
            {
                Bank.Scroll!.Offset += new Vector2(0f, step);
            }

            Loop.Step(1f / 60f);
        }

        return GC.GetAllocatedBytesForCurrentThread() - before;
    }
}
