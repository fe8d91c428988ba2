using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Adventure;

namespace Kesh.Client.Meta.Features.Adventure;

/// <content>What it can be opened for.</content>
public sealed partial class PveSelectionWindow
{
    /// <param name="OnAfterClose">The opener's next step.</param>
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

    /// <summary>Decks to begin a run with.</summary>
    /// <param name="GenerateDecks">Gives a new offer each time.</param>
    /// <param name="CurrentDeck">What the run has already.</param>
    /// <param name="OnSelect">Told the player's choice.</param>
    /// <param name="OnAfterClose">The opener's next step.</param>
    public sealed record DecksContext(
        Func<List<DeckInfo>> GenerateDecks, DeckInfo? CurrentDeck, Action<DeckInfo> OnSelect, Action OnAfterClose) : Context(OnAfterClose)
    {
        public override void Decide() => TakeFirst(GenerateDecks(), OnSelect);
    }

    /// <summary>A card for the run's deck.</summary>
    /// <param name="GenerateCards">Gives a new offer each time.</param>
    /// <param name="CurrentDeck">What the run has already.</param>
    /// <param name="OnSelect">Told the player's choice.</param>
    /// <param name="OnAfterClose">The opener's next step.</param>
    public sealed record CardsContext(
        Func<List<CardInfo>> GenerateCards, DeckInfo? CurrentDeck, Action<CardInfo> OnSelect, Action OnAfterClose) : Context(OnAfterClose)
    {
        public override void Decide() => TakeFirst(GenerateCards(), OnSelect);
    }

    /// <summary>A rule that the run is played with.</summary>
    /// <param name="GenerateModifiers">Gives a new offer each time.</param>
    /// <param name="CurrentModifiers">What the run has already.</param>
    /// <param name="OnSelect">Told the player's choice.</param>
    /// <param name="OnAfterClose">The opener's next step.</param>
    public sealed record ModifiersContext(
        Func<List<ModifierData>> GenerateModifiers, IReadOnlyList<ModifierData> CurrentModifiers, Action<ModifierData> OnSelect,
        Action OnAfterClose) : Context(OnAfterClose)
    {
        public override void Decide() => TakeFirst(GenerateModifiers(), OnSelect);
    }
}
