/*
 * Turns the choices in a window into console command lines. OnOpen fills the three blocks from the
 * content and the rating field from the player's highest rating, then binds one command template
 * to each button. A click reads its block at that moment, puts the id and the amount into the
 * template and gives the finished line to DebugLogConsole, so the rules for each command stay in
 * the command itself.
 */
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Client.DevTools.CheatPanels;

/// <summary>
/// Gives cards, money and items and sets the rating. It runs console commands for this, and stays open afterwards.
/// </summary>
[UiScreen(ScreenType.AddCardsCheatPanel)]
public sealed class AddCardsCheatPanel(Storage storage, UserInfo userInfo) : Window
{
    [Authored]
    public CheatPanelBlock? CardsBlock { get; set; }

    [Authored]
    public CheatPanelBlock? MoneyBlock { get; set; }

    [Authored]
    public CheatPanelBlock? ItemsBlock { get; set; }

    [Authored]
    public TextInput? RatingInput { get; set; }

    protected override void OnOpen(object? context)
    {
        CardsBlock!.SetCards(storage);
        MoneyBlock!.SetValues(storage.MoneyTypes.Values.Select(static money => (money.Code, money.Title)));
        ItemsBlock!.SetValues(storage.Items.Values.Select(static item => (item.Id, item.Title)));
        RatingInput!.Text = $"{userInfo.RatingMax.Value}";

        // With card 7 and amount 3 this runs "add_card 7 3", which adds to the number owned, while
        // set_card replaces that number.
        RunOnClick(ButtonRole.Deck, "add_card {0} {1}", CardsBlock);
        RunOnClick(ButtonRole.Accept, "set_card {0} {1}", CardsBlock);
        RunOnClick(ButtonRole.Gold, "add_money {0}, {1}", MoneyBlock);
        RunOnClick(ButtonRole.Use, "set_money {0}, {1}", MoneyBlock);
        RunOnClick(ButtonRole.Item, "add_item {0}, {1}", ItemsBlock);
        RunOnClick(ButtonRole.Clans, "set_item {0}, {1}", ItemsBlock);
        OnClick(ButtonRole.League, () => DebugLogConsole.Run($"set_rating {RatingInput.Text}"));
        CloseOn(ButtonRole.Cancel, ButtonRole.Ok, ButtonRole.Exit);
    }

    private void RunOnClick(ButtonRole role, string command, CheatPanelBlock block) => OnClick(role, () =>
    {
        // GetValue has already reported a missing choice or a bad number when it returns null, so
        // a failed match needs no message here.
        if (block.GetValue() is var (value, amount))
        {
            DebugLogConsole.Run(string.Format(null, command, value, amount));
        }
    });
}
