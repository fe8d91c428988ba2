/*
 * Walks an adventure run from the start button to its end, and opens the windows that follow
 * battles with results made up here instead of earned. Draw starts DrawAdventure, while the duel
 * and co-op sheets share DrawFinish and DrawRewards. Everything acts on one live game, so the
 * order matters: a touch needs the window that an earlier touch or Open brought up, and changes to
 * the user or the run last into later pictures. Much and Info supply the data that the reward
 * windows show.
 */
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Adventure;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;

namespace Kesh.Ui.Tool;

/// <content>Pictures of the adventure, and of the windows after battles.</content>
internal sealed partial class BattleSheet
{
    /// <summary>Number of modifiers that a player can have at the end of a run.</summary>
    private const int Modifiers = 10;

    private static readonly FightResultType[] Results = [FightResultType.Victory, FightResultType.Defeat, FightResultType.Nobody];

    private void DrawAdventure()
    {
        var run = User.AdventureMode;
        Streams.Raise(UiEvent.AdventureModeButtonClick);
        Painted.Game.Until(() => ScreenType.PveStart.IsOpened(), "the maps");
        Painted.Game.Step(0.6f);
        Choose(ScreenType.PveStart, ContainerRole.Items);
        Painted.Touch(Window.GetWindow(ScreenType.PveStart)!.GetButton(ButtonRole.Ok)!.Button.Node);
        Painted.Game.Until(() => ScreenType.PveSelection.IsOpened(), "the decks");
        Choose(ScreenType.PveSelection, ContainerRole.Decks);
        // The bonuses are chosen only once the run holds its deck, so the touch on the deck has
        // taken effect by then.
        Painted.Game.Until(() => run.Deck != null, "the deck");
        Choose(ScreenType.PveSelection, ContainerRole.Bonuses);
        TakeIntro();
        UntilHandIsThere();
        Take("a match of a run", 0.5f);
        var bonuses = Hud.GetContainer(ContainerRole.ActiveBonuses)!;
        Painted.Touch(bonuses.Instances[0].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Node);
        Take("a modifier", 0.3f);
        Painted.Touch(bonuses.Instances[0].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Node);
        // TakeWhile runs lazily and checks the count before each insertion, so it sees what the
        // body has just added. If a run starts with 1 modifier and each insertion adds one, 9 are
        // inserted. It ends sooner if the storage has fewer.
        foreach (var modifier in Storage.AdventureModifiers.Values.TakeWhile(_ => run.Modifiers.Count < Modifiers))
        {
            run.InsertModifier(new ModifierData(modifier, 1));
        }

        Streams.Raise(DebugEvent.UseBattleCard);
        Take("many modifiers", 1f);
        TakeFight();
        // This leaves the bot's delay at 10,000 seconds or more, so the battle stays in
        // preparation while the windows below are shown.
        DrawWaiting();
        // The run and the battle's PlayerManager each hold the number of lives, so both are set to
        // keep them in agreement.
        run.Lives = 1;
        Painted.Scene.Get<PlayerManager>().Lifes.Value = 1;
        DrawRewards(ScreenType.FightRewardsDuel, stage: 3, stages: 12);
        ShowRewards(ScreenType.FightRewardsDuel, new FightRewardsContext(FightResultType.Victory, static () => { })
        {
            StageNumber = 11, StageMax = 12, Rewards = Much(), FightResultInfo = Info(),
        });
        Take("the run's end", 0.3f);
        ScreenType.FightRewardsDuel.Close();
        ShowRewards(
            ScreenType.FightRewardsDuel,
            new FightRewardsContext(FightResultType.Victory, static () => { }) { StageMax = 12, TreasureMap = run.TreasureMap });
        // The window's own button is touched here instead of calling Close, so that the game's
        // reaction to it runs and can be pictured.
        Painted.Touch(Window.GetWindow(ScreenType.FightRewardsDuel)!.GetButton(ButtonRole.Close)!.Button.Node);
        Take("leaving the run", 0.6f);
    }

    /// <summary>
    /// Touches the first choice of a container. The window must already be open, so callers wait
    /// for it or come from a step that left it open.
    /// </summary>
    private void Choose(ScreenType screen, ContainerRole role)
    {
        var choices = Window.GetWindow(screen)!.GetContainer(role)!;
        // The choices can appear later than their window. Without this wait, Instances[0] could be
        // read from an empty list.
        Painted.Game.Until(() => choices.Instances.Exists(static item => item.IsActive), $"{role}");
        Painted.Game.Step(1f);
        Painted.Touch(choices.Instances[0].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Node);
        Painted.Game.Step(0.2f);
    }

    private void DrawFinish(ScreenType screen)
    {
        foreach (var result in Results)
        {
            var context = new FightFinishContext(result, static () => { })
            {
                // The numbers differ in length, 12450 against 9870 and 100 against 48, which shows
                // how both sides of the window cope with wide and narrow values.
                RatingBeforeFight = 12450, OpponentRatingBeforeFight = 9870, WinRateBeforeFight = 100, OpponentWinRateBeforeFight = 48,
            };
            TakeOpened(screen, context, $"{screen} {result}", 1.5f);
        }
    }

    /// <summary>Takes pictures of the given window with many rewards, with few and with none.</summary>
    private void DrawRewards(ScreenType screen, int stage, int stages)
    {
        var user = User;
        ShowRewards(screen, new FightRewardsContext(FightResultType.Defeat, static () => { })
        {
            HasLeft = true, StageNumber = stage, StageMax = stages, Rewards = [new RewardInfo(RewardType.Rating, default, -24)],
        });
        Take($"{screen} after leaving", 0.3f);
        screen.Close();
        // This comes after the picture of leaving, so only the windows from here on are opened
        // with ads reported as available.
        Painted.Game.Project.AppContext.IsAdAvail.Value = true;
        // A previous value of 0 and a current one of 1 give the windows quest progress to show.
        // These are the user's own quests, so the change outlasts this method.
        foreach (var quest in user.Quests.Values.Take(2))
        {
            (quest.PrevValue, quest.Value) = (0, 1);
        }

        foreach (var result in Results)
        {
            var isWon = result == FightResultType.Victory;
            var context = new FightRewardsContext(result, static () => { })
            {
                // Victory gets the long lists, defeat only a loss of 24 rating, and a draw an
                // empty list, so one pass covers many, few and no rewards.
                StageNumber = stage, StageMax = stages, VideoChestAdAllowed = isWon, HeartsResurrectAdAllowed = isWon,
                Rewards = isWon ? Much() : result == FightResultType.Defeat ? [new RewardInfo(RewardType.Rating, default, -24)] : [],
                FightResultInfo = isWon ? Info() : null,
                Cards = isWon ? [new BonusInfo(Storage, new Amf { ["choice"] = "card", ["cardId"] = 1, ["count"] = 12 })] : [],
            };
            ShowRewards(screen, context);
            Take($"{screen} {result}", 0.3f);
            // The page text has the form "1/3". The arrow is touched at "1/3" and "2/3", and "3/3"
            // ends the loop, as does a missing text or one without exactly one slash. Each touch
            // has to change the text, or the loop would go on.
            while (isWon && Window.GetWindow(screen)!.GetText(TextRole.Page)!.Text.Text is { } page && page.Split('/') is [var at, var all] && at != all)
            {
                Painted.Touch(Window.GetWindow(screen)!.GetButton(ButtonRole.Right)!.Button.Node);
                Take($"page {page}", 0.3f);
            }

            screen.Close();
        }

        ShowRewards(screen, new FightRewardsContext(FightResultType.Victory, static () => { })
        {
            StageNumber = stage, StageMax = stages, VideoChestAdAllowed = true, Rewards = Much()
        });
        // Continue has to bring up the Lootbox window, because the next touch looks for its Info
        // button without checking that the window exists.
        Painted.Touch(Window.GetWindow(screen)!.GetButton(ButtonRole.Continue)!.Button.Node);
        Take("the chest for a video", 1f);
        Painted.Touch(Window.GetWindow(ScreenType.Lootbox)!.GetButton(ButtonRole.Info)!.Button.Node);
        Take("its chances", 0.5f);
        ScreenType.PercentageInfoBubble.Close();
        ScreenType.Lootbox.Close();
        Painted.Game.Step(0.5f);
    }

    /// <summary>
    /// Unlike TakeOpened, this leaves the window open, so that callers can touch its buttons and
    /// take several pictures. Closing it is up to them.
    /// </summary>
    private void ShowRewards(ScreenType screen, FightRewardsContext context)
    {
        screen.Open(context);
        Painted.Game.Step(2f);
    }

    /// <summary>
    /// Each call builds a new list, so no two contexts share one. The money rewards state their
    /// amount twice, in the MoneyInfo and as the reward's own count.
    /// </summary>
    private static List<RewardInfo> Much() =>
    [
        new(RewardType.Rating, default, 36), new(RewardType.Money, new MoneyInfo(MoneyId.Gold, 1250), 1250),
        new(RewardType.Money, new MoneyInfo(MoneyId.Token, 40), 40), new(RewardType.Money, new MoneyInfo(MoneyId.Gems, 15), 15),
    ];

    /// <summary>
    /// Returns a battle's result as the server sends it, with a treasure map, a reward for watching a video, and
    /// doubled points.
    /// </summary>
    private FightResultInfo Info()
    {
        var map = Storage.Items.Values.First(static item => item.Type is Item.TreasureMapItem);
        // The numbers fit the other windows: 12486 is the 12450 from DrawFinish plus 36, which is
        // also the rating reward in Much.
        return new FightResultInfo(
            new Amf
            {
                ["ev"] = Log(new Amf
                {
                    ["ec"] = "fightResult",
                    ["data"] = new Amf
                    {
                        ["rating"] = 12486, ["ratingMax"] = 12486, ["ratingDiff"] = 36, ["battleScoreDiff"] = 80, ["bpScoreDoubler"] = 40,
                        ["bonusLog"] = Log(new Amf { ["choice"] = "item", ["itemId"] = map.Id, ["count"] = 1 }),
                        ["videoBonus"] = Log(new Amf { ["choice"] = "money", ["money"] = 50, ["moneyType"] = (int)MoneyId.Gold }),
                    },
                }),
            },
            Storage);

        // Wraps an entry as a log of one, keyed by its index "0". The event and both bonuses need
        // this shape, so the map's id lies under ev, 0, data, bonusLog, 0.
        static Amf Log(Amf entry) => new() { ["0"] = entry };
    }
}
