using Kesh.Client.DevTools;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Meta.Features.Quests;
using Kesh.Client.Meta.Home;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Quests;

namespace Kesh.Ui.Tool;

/// <summary>
/// Takes pictures of the home screen: its tabs, the windows that need no data to open, and the windows about cards and
/// news.
/// </summary>
internal sealed class HomeSheet(int width, int height, string language) : GameSheet(width, height, language)
{
    /// <summary>Level index at which cards can still be upgraded and have four-digit numbers.</summary>
    private const int HighLevel = 9;

    /// <summary>Number of copies of each card in a complete collection.</summary>
    private const int Copies = 1200;

    private const int Plenty = 1_000_000;

    public static void Draw(string picture, string language, int width, int height)
    {
        using var sheet = new HomeSheet(width, height, language);
        foreach (var tab in new[] { MainMenuTabs.Bank, MainMenuTabs.Deck, MainMenuTabs.Home })
        {
            tab.Activate();
            sheet.Take($"{tab}", 1.5f);
        }

        sheet.DrawScreens();
        sheet.DrawCards();
        sheet.DrawNews();
        sheet.DrawCollection();
        sheet.Save(picture);
    }

    private void DrawScreens()
    {
        ScreenType[] skipped = [ScreenType.Base, ScreenType.Home, ScreenType.Deck, ScreenType.Bank, ScreenType.NewVersion, ScreenType.TechWorks];
        var rows = Painted.Scene.Get<TemplateLibrary>().GetInstaller("BaseScreenInstaller").Screens.Where(static row => row.Elements.Any());
        foreach (var screen in rows.Select(static row => row.Screen).Except(skipped))
        {
            DebugLogConsole.Run($"open {screen}");
            Painted.Game.Step(0.1f);
            if (screen.IsOpened())
            {
                Take($"{screen}", 1.5f);
                screen.Close();
                Painted.Game.Step(0.3f);
            }
            else
            {
                // Hide the message that the window can't open without data. Otherwise it would cover the next pictures.
                Painted.Scene.Get<UiSharedPool>().ReleaseAll();
            }
        }
    }

    /// <summary>Takes pictures of a selected card in the deck, and of the windows about cards.</summary>
    private void DrawCards()
    {
        MainMenuTabs.Deck.Activate();
        Painted.Game.Step(1f);
        var deck = Window.GetWindow(ScreenType.Deck)!;
        Painted.Touch(deck.GetContainer(ContainerRole.Items)!.Instances[1].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Node);
        Take("a card of the deck is selected", 0.5f);
        Painted.Touch(deck.GetButton(ButtonRole.MoreInfo)!.Button.Node);
        Take("and opened");
        UIController.GoBackToScreen(ScreenType.Deck);
        MainMenuTabs.Home.Activate();
        var longest = User.Storage.Cards.Values.Where(static card => card.ShowInDeck)
            .MaxBy(static card => card.Talents.Sum(static talent => talent?.Description.Length))!;
        Show(ScreenType.CardPopup, new CardWindowContext { CardInfo = new CardInfo(longest) }, "the card with most to say");
        Show(ScreenType.RandomCardsPopup, longest.Rarity, "which cards it may be");
    }

    /// <summary>
    /// Takes pictures of a complete collection: a selected card in the last row, which nothing follows, and a card with
    /// long numbers.
    /// </summary>
    private void DrawCollection()
    {
        Run([.. User.Storage.Cards.Values.Where(static card => card.ShowInDeck).Select(static card => $"add_card {card.Id} {Copies}")]);
        MainMenuTabs.Deck.Activate();
        Painted.Game.Step(1f);
        var cards = Window.GetWindow(ScreenType.Deck)!.GetContainer(ContainerRole.Items)!.Instances;
        cards[^1].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Click();
        Take("the last of all cards is selected", 1f);
        MainMenuTabs.Home.Activate();
        var strongest = User.AvailCards.Where(static card => card.Card!.Rarity!.Upgrades.Count > HighLevel)
            .MaxBy(static card => card.Card!.Rarity!.GetCurrentHp(card.Card, HighLevel))!;
        strongest.LevelIndex = HighLevel;
        User.Gold.Value = Plenty;
        User.SetCardVideoExpanded(isExpanded: false);
        User.MarkAsViewedVideo(strongest.CardId, true);
        Show(ScreenType.CardPopup, new CardWindowContext { CardInfo = strongest, FullMode = true }, "a card with long numbers");
    }

    private void DrawNews()
    {
        var days = Open(ScreenType.DailyBonus).GetContainer(ContainerRole.Common)!.Instances;
        days[0].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Click();
        Take("today's treat is taken", 0.8f);
        Painted.Game.Until(static () => !ScreenType.DailyBonus.IsOpened(), "the end of the treat");
        var leagues = User.Storage.SortedLeagues;
        Show(ScreenType.NewLeague, leagues[1], "a new league");
        Show(ScreenType.NewLeague, leagues[^1], "the highest league");
        Show(ScreenType.NewCastleLevel, new NewCastleLevelWindow.Context { NewLevel = 4 }, "a new castle");
        Show(ScreenType.PopupReplaceQuest, new ReplaceQuestContext(User.GetQuests(QuestInfo.QuestTypeE.Daily)[0].QuestId), "another errand");
    }
}
