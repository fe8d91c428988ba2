using Kesh.Client.Battle.Match.Adventure;
using Kesh.Client.Meta.Features.Adventure;
using Kesh.Client.User.Adventure;
using Kesh.Content.Economy;

namespace Kesh.Ui.Tool;

/// <summary>
/// Takes pictures of everything that the player chooses for an adventure run: maps, decks, modifiers and cards. No
/// battle is necessary, because the windows open on the home screen.
/// </summary>
internal sealed class AdventureSheet(int width, int height, string language) : GameSheet(width, height, language)
{
    /// <summary>The last victory of a run after which the player chooses something.</summary>
    private const int LastChoice = 8;

    private AdventureManager Manager => Painted.Game.Get<AdventureManager>();

    public static void Draw(string picture, string language, int width, int height)
    {
        using var sheet = new AdventureSheet(width, height, language);
        sheet.DrawMaps();
        sheet.GiveAllCards();
        sheet.DrawDecks();
        sheet.DrawModifiers();
        sheet.DrawChoicesAfter(victories: 1);
        sheet.DrawChoicesAfter(LastChoice);
        sheet.Save(picture);
    }

    private void DrawMaps()
    {
        ShowMaps("a newcomer's maps");
        var maps = User.Storage.Items.Values.Where(static item => item.Type is Item.TreasureMapItem).Select(static map => map.Id).ToList();
        Run([.. maps.Select(static map => $"add_item {map} 12")]);
        Painted.Game.Until(() => maps.TrueForAll(map => User.GetItemCount(map) >= 12), "the maps");
        ShowMaps("all maps");

        void ShowMaps(string label) => Show(ScreenType.PveStart, new PveStartWindow.Context([.. User.Items], static _ => { }, static () => { }), label);
    }

    /// <summary>Gives the player a few copies of each card, as many as an experienced player would have.</summary>
    private void GiveAllCards() =>
        Run([.. User.Storage.Cards.Values.Where(static card => card.ShowInDeck).Select(static card => $"add_card {card.Id} 2")]);

    /// <summary>Shows decks with each way to get other ones: for a video, for money, and not at all.</summary>
    private void DrawDecks()
    {
        Painted.Game.Project.AppContext.IsAdAvail.Value = true;
        foreach (var (rerolls, label) in new[] { "others for a video", "others for money", "no others" }.Index())
        {
            User.AdventureMode.RerollDecksCount = rerolls;
            var context = new PveSelectionWindow.DecksContext(
                () => Manager.GenerateDecks(User.AvailCards, null), null, static _ => { }, static () => { });
            Show(ScreenType.PveSelection, context, $"decks, {label}");
        }
    }

    /// <summary>Shows all modifiers, as many at a time as a run offers.</summary>
    private void DrawModifiers()
    {
        var all = User.Storage.AdventureModifiers.Values.Select(AdventureManager.GetFirstRank);
        foreach (var offer in all.Chunk(User.Storage.AdventureSettings.ModifiersCount))
        {
            ShowModifiers(offer, [], "a rule before the run");
        }
    }

    /// <summary>Shows the choices after a victory, with the cards and modifiers that a run has by then.</summary>
    private void DrawChoicesAfter(int victories)
    {
        var deck = Manager.GenerateDecks(User.AvailCards, null)[0];
        deck.Cards.AddRange(User.AvailCards.Except(deck.Cards).Take(victories - 1));
        var context = new PveSelectionWindow.CardsContext(
            () => AdventureManager.GenerateDeck(3, [], User.AvailCards, deck).Cards, deck, static _ => { }, static () => { });
        Show(ScreenType.PveSelection, context, $"a card after victory {victories}");
        var held = User.Storage.AdventureModifiers.Values.Take(victories).Select(AdventureManager.GetFirstRank).ToList();
        ShowModifiers(Manager.GenerateModifiers(onStart: false), held, $"a rule after victory {victories}");
    }

    private void ShowModifiers(IEnumerable<ModifierData> offer, List<ModifierData> held, string label) => Show(
        ScreenType.PveSelection, new PveSelectionWindow.ModifiersContext(() => [.. offer], held, static _ => { }, static () => { }), label);
}
