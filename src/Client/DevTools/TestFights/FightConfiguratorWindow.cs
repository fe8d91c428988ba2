/*
 * Edits the card slots of both sides and their numbers of cards in a round, which live in the
 * user's preferences. OnOpen fills the dropdowns from them. Each change then calls Keep, which
 * reads all dropdowns back, updates the Ok button and raises the event for saving. Fight turns the
 * settings into a phase and raises the event that starts it. Dropdown values are positions that
 * depend on _cards, so that list must be filled first and stay the same while the window is open.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Core.Events;
using SummonData = Kesh.Client.User.FightConfiguratorData.SummonData;

namespace Kesh.Client.DevTools.TestFights;

/// <summary>Sets up the cards of both sides for a test fight. The settings are kept for the next time.</summary>
[UiScreen(ScreenType.FightConfigurator)]
public sealed class FightConfiguratorWindow(Storage storage, UserInfo userInfo) : Window
{
    private const int MaxCardsInRound = 5;
    private const int Levels = 10;

    private List<Cards> _cards = [];

    private FightConfiguratorData Setup => userInfo.PrefsData.FightConfiguratorData;

    protected override void OnOpen(object? context)
    {
        _cards = [.. storage.Cards.Values.Where(static card => card.ShowInDeck).OrderBy(static card => card.Id)];
        CloseOn(ButtonRole.Cancel, ButtonRole.Exit);
        OnClick(ButtonRole.Ok, Fight);
        Show(ContainerRole.LeftItems, Setup.PlayerSummonSequence);
        Show(ContainerRole.RightItems, Setup.EnemySummonSequence);
        Show(GetDropdown(DropdownRole.Player)!, Numbers(MaxCardsInRound), Setup.NumCardsInRoundPlayer);
        Show(GetDropdown(DropdownRole.Opponent)!, Numbers(MaxCardsInRound), Setup.NumCardsInRoundEnemy);
        OnChange(DropdownRole.Player, _ => Keep());
        OnChange(DropdownRole.Opponent, _ => Keep());
        // Stores the cards that were filled in for missing slots and sets the Ok button's state,
        // even if the developer changes nothing.
        Keep();
    }

    /// <summary>
    /// Texts from 1 to the count. The settings hold positions from 0, so the choice "3" is kept as
    /// 2.
    /// </summary>
    private static IEnumerable<string> Numbers(int count) => Enumerable.Range(1, count).Select(static number => $"{number}");

    private static void Show(DropdownReference dropdown, IEnumerable<string> options, int value)
    {
        dropdown.DropdownField.SetOptions(options);
        // Without a notification, so that Keep doesn't read rows that are still being filled.
        dropdown.DropdownField.SetWithoutNotify(value);
    }

    private void Show(ContainerRole role, List<SummonData> slots)
    {
        // There are as many rows as the deck has cards. A missing slot takes the card at the same
        // position: with 3 saved slots and a deck of 8, rows 3 to 7 take _cards[3] to _cards[7],
        // or 0 where the list is too short.
        var shown = Enumerable.Range(0, storage.GameSettings.DeckSize)
            .Select(i => slots.ElementAtOrDefault(i) ?? new SummonData { CardId = _cards.ElementAtOrDefault(i)?.Id ?? 0 })
            .ToList();
        GetContainer(role)!.FillWithItems(shown, (view, slot) =>
        {
            var card = _cards.FindIndex(candidate => candidate.Id == slot.CardId);
            // The first option stands for no card. FindIndex returns -1 for an unknown card, which
            // selects option 0, while _cards[4] is option 5.
            Show(view.GetDropdown(DropdownRole.Card)!, ["--", .. _cards.Select(static candidate => candidate.Title)], card + 1);
            Show(view.GetDropdown(DropdownRole.Level)!, Numbers(Levels), slot.LevelIndex);
            view.OnChange(DropdownRole.Card, _ => Keep());
            view.OnChange(DropdownRole.Level, _ => Keep());
        });
    }

    /// <summary>Saves the settings as they are shown, and enables the start button if both sides have a card.</summary>
    private void Keep()
    {
        Read(ContainerRole.LeftItems, Setup.PlayerSummonSequence);
        Read(ContainerRole.RightItems, Setup.EnemySummonSequence);
        Setup.NumCardsInRoundPlayer = GetDropdown(DropdownRole.Player)!.Value;
        Setup.NumCardsInRoundEnemy = GetDropdown(DropdownRole.Opponent)!.Value;
        GetButton(ButtonRole.Ok)!.Interactable = Setup.PlayerSummonSequence.Exists(IsChosen) && Setup.EnemySummonSequence.Exists(IsChosen);
        Streams.Raise(UiEvent.SaveUserPrefs);

        static bool IsChosen(SummonData slot) => slot.CardId > 0;
    }

    private void Read(ContainerRole role, List<SummonData> slots)
    {
        slots.Clear();
        // Inactive instances are skipped, so that only the rows in use become slots.
        foreach (var row in GetContainer(role)!.Instances.Where(static row => row.ActiveSelf).Select(static row => row.Get<ReferenceView>()!))
        {
            // Reverses the shift made in Show: option 0 gives the id 0, and option 5 gives the id
            // of _cards[4].
            var card = row.GetDropdown(DropdownRole.Card)!.Value;
            slots.Add(new SummonData { CardId = card == 0 ? 0 : _cards[card - 1].Id, LevelIndex = row.GetDropdown(DropdownRole.Level)!.Value });
        }
    }

    private void Fight()
    {
        // If no phase can be made, the window stays open below the alert and the choices remain.
        if (TestFight.Create(Setup, storage.GameSettings.DeckSize) is { } phase)
        {
            CloseSelf();
            Streams.Raise(UiEvent.StartTutorialFight, phase);
        }
        else
        {
            ScreenType.PopupAlert.Open(new AlertContext("Error!", "Select units, levels and try again", null));
        }
    }
}
