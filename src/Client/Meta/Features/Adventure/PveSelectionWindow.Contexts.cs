using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Adventure;

namespace Kesh.Client.Meta.Features.Adventure;

/// <content>The kinds of choices that the window can show.</content>
public sealed partial class PveSelectionWindow
{
    /// <param name="OnAfterClose">Called when the window has closed.</param>
    public abstract record Context(Action OnAfterClose) : IQuestionContext
    {
        public abstract void Decide();

        private protected static void TakeFirst<T>(List<T> offers, Action<T> onSelect)
        {
            if (offers.Count > 0)
            {
                onSelect(offers[0]);
            }
        }
    }

    /// <summary>A choice between decks for the start of a run.</summary>
    /// <param name="GenerateDecks">Creates the decks to choose from, at random.</param>
    /// <param name="CurrentDeck">The deck that the player has in this run, or null.</param>
    /// <param name="OnSelect">Called with the chosen deck.</param>
    /// <param name="OnAfterClose">Called when the window has closed.</param>
    public sealed record DecksContext(
        Func<List<DeckInfo>> GenerateDecks, DeckInfo? CurrentDeck, Action<DeckInfo> OnSelect, Action OnAfterClose) : Context(OnAfterClose)
    {
        public override void Decide() => TakeFirst(GenerateDecks(), OnSelect);
    }

    /// <summary>A choice between cards to add to the run's deck.</summary>
    /// <param name="GenerateCards">Creates the cards to choose from, at random.</param>
    /// <param name="CurrentDeck">The deck that the player has in this run, or null.</param>
    /// <param name="OnSelect">Called with the chosen card.</param>
    /// <param name="OnAfterClose">Called when the window has closed.</param>
    public sealed record CardsContext(
        Func<List<CardInfo>> GenerateCards, DeckInfo? CurrentDeck, Action<CardInfo> OnSelect, Action OnAfterClose) : Context(OnAfterClose)
    {
        public override void Decide() => TakeFirst(GenerateCards(), OnSelect);
    }

    /// <summary>A choice between modifiers for the rest of the run.</summary>
    /// <param name="GenerateModifiers">Creates the modifiers to choose from, at random.</param>
    /// <param name="CurrentModifiers">The modifiers that the run already has.</param>
    /// <param name="OnSelect">Called with the chosen modifier.</param>
    /// <param name="OnAfterClose">Called when the window has closed.</param>
    public sealed record ModifiersContext(
        Func<List<ModifierData>> GenerateModifiers, IReadOnlyList<ModifierData> CurrentModifiers, Action<ModifierData> OnSelect,
        Action OnAfterClose) : Context(OnAfterClose)
    {
        public override void Decide() => TakeFirst(GenerateModifiers(), OnSelect);
    }
}
