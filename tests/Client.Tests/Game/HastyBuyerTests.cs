/*
 * Lets random players loose in the shop and fails if one of them pays from a window that hasn't
 * been up for half a second. LetPlay records when windows come on top, listens for purchases and
 * has each player make 15 moves through Do, while Note judges a purchase as it is raised. Faults
 * are gathered and asserted at the end, so play goes on after the first. The players share one
 * running game, and what one leaves open is where the next begins.
 */
using System.Numerics;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Meta.Payments;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui.Controls;
using Kesh.Server;
using R3;

namespace Kesh.Client.Tests.Game;

/// <summary>Simulates players who tap, flick and drag in the shop without looking.</summary>
/// <remarks>The environment variable KESH_SEED sets the seed of the first player.</remarks>
public sealed class HastyBuyerTests : GameFixture
{
    private const double Look = 0.5;

    /// <summary>
    /// Player n draws from the seed FirstPlayer + n - 1, so KESH_SEED=7 gives the first player the
    /// random numbers that player 7 has by default.
    /// </summary>
    private static readonly int FirstPlayer = int.Parse(Environment.GetEnvironmentVariable("KESH_SEED") ?? "1");

    private Random _chance = new(0);

    [Fact]
    public void Players_buy_only_at_prices_that_were_visible_for_half_a_second() => LetPlay(25);

    [Fact(Explicit = true)]
    public void A_thousand_players_buy_only_at_prices_that_were_visible_for_half_a_second() => LetPlay(1000);

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    private void LetPlay(int players)
    {
        StartAtHome();
        RunCommands("set_rating 5000");
        var (bought, faults, opened) = (0, new List<string>(), new Dictionary<ScreenType, double>());

        // Notes when each window was opened. A window that was only covered by another one keeps its earlier time.
        using var watch = Project.AppContext.TopScreen.Subscribe(top =>
        {
            // Closed windows are dropped first. Otherwise TryAdd would keep the old time of a
            // window that has been reopened, and a hasty purchase in it would pass.
            foreach (var closed in opened.Keys.Where(static screen => !screen.IsOpened()).ToList())
            {
                opened.Remove(closed);
            }

            opened.TryAdd(top, Stage.Loop.Clock.RealTime);
        });
        using var offers = Streams.Subscribe<PaymentData>(UiEvent.BuyConsumable, payment => Note(payment.Item));
        using var goods = Streams.Subscribe<PurchaseConfirmContext>(UiEvent.BuyConsumableBankItem, payment => Note(payment.ItemToPurchase));

        for (var player = 1; player <= players; player++)
        {
            _chance = new Random(FirstPlayer + player - 1);
            (User.Gems.Value, User.Gold.Value, User.Keys.Value) = (5000, 50_000, 50);
            for (var deed = 0; deed < 15; deed++)
            {
                Do(player);
            }
        }

        Assert.True(faults.Count == 0, string.Join('\n', faults.Take(10)));
        Assert.True(bought > 0, "Nobody has bought anything, so this has tried nothing.");

        void Note(IBankItem item)
        {
            // Items without an internal price above zero count neither as bought nor as faults.
            if (item.InternalPrice?.Data is { Money: > 0 } price)
            {
                bought++;
                var popup = opened
                    .Where(static screen => screen.Key is not (ScreenType.InfoBubble or ScreenType.PercentageInfoBubble))
                    .MaxBy(static screen => screen.Value);
                var seconds = Stage.Loop.Clock.RealTime - popup.Value;
                // A purchase straight from the shop or home is a fault after any time. From a
                // popup opened at 12.0 s, buying at 12.3 s is a fault (0.30 < 0.5), and at 12.6 s
                // it isn't.
                if (popup.Key is ScreenType.Bank or ScreenType.Home || seconds < Look)
                {
                    faults.Add($"{price.Money} of money {price.MoneyType?.Code} went on {popup.Key} after {seconds:0.00} s");
                }
            }
        }
    }

    private void Do(int player)
    {
        // Returns to the shop if the player has left it or opened a window that isn't part of it.
        if (!ScreenType.Bank.IsOpened() || Project.AppContext.TopScreen.Value is ScreenType.EventQuest or ScreenType.BattlePass or ScreenType.Leagues)
        {
            UIController.GoBackToScreen(ScreenType.Home);
            MainMenuTabs.Bank.Activate();
            StepSeconds(0.3f);
        }

        var hand = new ScriptedHand(Stage);
        var place = new Vector2(_chance.Next(40, 710), _chance.Next(140, 1200));
        // Of the ten equally likely numbers, 0 and 1 drag up or down, 2 and 3 tap the random
        // place, and 4 to 9 tap a button, or the random place if none is found.
        var deed = _chance.Next(10) switch
        {
            < 2 => hand.Drag(place, place + new Vector2(0f, _chance.Next(-600, 600)), _chance.Next(2, 8), throws: true),
            < 4 => hand.Click(place),
            _ => hand.Click(FindButton() ?? place),
        };
        Until(() => deed.IsCompleted, $"a deed of player {player}");

        // Usually the player does the next thing almost at once. Sometimes they wait up to a second.
        StepSeconds((float)_chance.NextDouble() * (_chance.Next(4) == 0 ? 1f : 0.3f));
    }

    private Vector2? FindButton()
    {
        var buttons = new List<Button>();
        Stage.Root.GetAllInChildren(buttons);
        // Buttons of the main menu window are left out. Others count only if the topmost node at
        // their place belongs to them, which drops covered ones.
        var seen = buttons.FindAll(button => button.Node.GetInParents<MainMenuWindow>() == null
            && Stage.Pointers.Top(ScriptedHand.PlaceOf(button.Node))?.GetInParents<Button>() == button);
        return seen.Count == 0 ? null : ScriptedHand.PlaceOf(seen[_chance.Next(seen.Count)].Node);
    }
}
