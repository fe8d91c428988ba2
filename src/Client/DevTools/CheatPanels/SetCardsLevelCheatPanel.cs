/*
 * Reads a card and a level from the window and passes them to
 * CardCommands.CommandSetCardLevelImpl, which does the upgrades. The window closes before they
 * start, and their task runs on without being awaited here.
 */
using System.Globalization;
using Kesh.Client.DevTools.Commands;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Engine.Ui.Controls;
using Kesh.Runtime;

namespace Kesh.Client.DevTools.CheatPanels;

/// <summary>Upgrades one card to a level, at the normal price.</summary>
[UiScreen(ScreenType.SetCardsLevelCheatPanel)]
public sealed class SetCardsLevelCheatPanel(Storage storage) : Window
{
    [Authored]
    public CheatPanelBlock? CardsBlock { get; set; }

    [Authored]
    public TextInput? LevelInput { get; set; }

    /// <summary>Always false, because the Enter key would close the window.</summary>
    public override bool AgreesByKey => false;

    protected override void OnOpen(object? context)
    {
        CardsBlock!.SetCards(storage);
        LevelInput!.Text = "";
        OnClick(ButtonRole.Upgrade, Upgrade);
        CloseOn(ButtonRole.Cancel, ButtonRole.Ok, ButtonRole.Exit);
    }

    private void Upgrade()
    {
        // The level is checked first, so a bad one opens the hint before the card is looked at.
        // The block's amount is ignored afterwards, but it must still be a whole number or
        // GetValue returns null.
        if (!int.TryParse(LevelInput!.Text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var level))
        {
            ScreenType.Hint.Open("Error");
        }
        else if (CardsBlock!.GetValue() is var (card, _))
        {
            CloseSelf();
            CardCommands.CommandSetCardLevelImpl(card, level).Forget("#console# The card's new level");
        }
    }
}
