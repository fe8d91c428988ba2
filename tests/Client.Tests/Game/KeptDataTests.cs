using System.Runtime.CompilerServices;
using Kesh.Client.App.Unwatched;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Platform.Social;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Content.Economy;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Loads the data of players who used earlier versions of the game. Everything that they had must still be there.
/// </summary>
public sealed class KeptDataTests : GameFixture
{
    /// <summary>
    /// The player had won two duels. The server hadn't received the second result when the game was closed.
    /// </summary>
    [Fact]
    public void Data_of_the_first_version_is_still_complete()
    {
        Open("first");
        Assert.Equal((1000, "Аня Pie", false, 3), (User.Id.Value, User.Nick.Value, User.IsSoundOn.Value, User.Avatar.Value?.Id));
        Assert.Equal((460, 5000, 2, 2), (User.Gems.Value, User.RatingMax.Value, User.FightsCount.Value, User.WinCount.Value));
        Assert.Equal("a|b;\"ö\"", User.KeyValue["note"]);
        Assert.Equal(
            new[] { (1, 54, 2), (2, 45, 0), (4, 1, 0), (5, 1, 0), (6, 1, 0), (7, 1, 0), (3, 1, 0), (8, 1, 0) }.Where(card => IsThere(card.Item1)),
            User.AvailCards.Select(static card => (card.CardId, card.Count, card.LevelIndex)));

        // If the content no longer has some of the cards, others follow at the end.
        var deck = new[] { 8, 3, 7, 6, 5, 4, 2, 1 }.Where(IsThere).Take(User.Storage.GameSettings.DeckSize).ToList();
        Assert.Equal(deck, User.Decks[1].Cards.Take(deck.Count).Select(static card => card.CardId));
        var chests = FindChests(3, MobileBankItems.BehaviourE.choice, 7, 8, 12, 15, 18, 20).ToList();
        Assert.Equal(chests, User.BankLootboxesInProgress.Keys);

        // Since that version, a stage was added at the beginning of the career, and tasks were changed. The player
        // continues with the first task of the second stage.
        var stage = User.ChallengeCollectionData.ChallengeCollection[0].CurrentStage!;
        Assert.Equal((1, 0), (stage.Id, stage.TaskCollection[0].Value));
        Assert.Same(stage.TaskCollection[0], stage.GetCurrentTask());
        Assert.Equal(FindLetters(isChestReturned: chests.Count == 0), User.MailBox.Select(static letter => letter.MailProtoId).Order());
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The player had won duels, bought things, signed in with a code, taken two rewards of an event and started an
    /// adventure. In the third stage of the career, one reward was taken and one was waiting.
    /// </summary>
    [Fact]
    public void Data_from_before_the_career_had_more_tasks_is_still_complete()
    {
        Open("career");
        var owned = KeepCards(
            "1: 3140, 2: 6460, 3: 440, 4: 10, 5: 250, 6: 0, 7: 0, card 1: 3, card 2: 1, card 3: 1, card 4: 1, card 5: 32, card 6: 26, card 7: 1, "
            + "card 8: 1, card 9: 18, card 13: 3, card 15: 8, card 17: 6, rating: 900, points: 60, castle: 1 0");
        Assert.Equal(owned, Everything());
        Assert.True(Get<SocialController>().IsLinked(SocialNets.Brennic));
        Assert.Equal([40, 250], User.CollectedRatingRewards);
        var career = User.ChallengeCollectionData.ChallengeCollection[0];
        Assert.All(career.StageCollection.Take(2), static done => Assert.True(done.IsAllTasksFinished()));
        var stage = career.CurrentStage!;
        Assert.Equal((2, 4, 1), (stage.Id, stage.GetFinishedTasksNum(), stage.GetCompletedTasksNum()));

        // The player took the event's fourth reward when it needed 200 points. Now it needs 230. The server must not
        // give it again, nor the item that the player bought.
        Assert.Equal([20, 230], User.AdventureCollection[0].ClaimedRewards.Order());
        Assert.Empty(Errors);
        new AdventureCollectRewardCommand(User.AdventureCollection[0].Id, 230).Send();
        new BankPendingAddCommand(8, "bill-1").Send();
        HearAll();
        Assert.Equal(owned, Everything());
    }

    /// <summary>
    /// The game was killed during a duel on the player's second day, and then updated. Its last changes are therefore
    /// in a second file beside the data file. The player had also looked into a chest without buying it.
    /// </summary>
    [Fact]
    public void Data_of_a_game_that_was_killed_in_a_duel_is_still_complete()
    {
        Open("duel", hours: 32);
        Assert.Equal(FindLetters(isChestReturned: false), User.MailBox.Select(static letter => letter.MailProtoId).Order());
        Assert.Equal(FindChests(4, MobileBankItems.BehaviourE.fortune, 4, 13, 19), User.BankLootboxesInProgress.Keys);
        Assert.Equal([5, 7, 8, 9, 10], User.PurchasedBankItems.Order());
        Assert.Equal((4, 3), (User.FightsCount.Value, User.WinCount.Value));
        Assert.True(!User.Storage.Quests.ContainsKey(31) || User.Quests[31].Value == 306);

        // The player had 1310 points of rating. At this start, they lose some, because they left the duel. At the next
        // start, they must not lose any more.
        var rating = LeagueRating.CalcNewRating(User.Storage, 1310, FightResultType.Defeat, 0, opponentIsBot: true);
        var owned = KeepCards(
            "1: 25450, 2: 26826, 3: 19916, 4: 20003, 5: 0, 6: 20000, 7: 19916, card 1: 100, card 2: 100, card 3: 100, card 4: 100, card 5: 100, "
            + "card 6: 100, card 7: 100, card 8: 100, card 9: 100, card 10: 112, card 11: 100, card 12: 100, card 13: 100, card 14: 100, card 15: 100, "
            + $"card 16: 100, card 17: 100, card 19: 100, card 20: 100, card 23: 100, rating: {rating}, points: 168, castle: 5 0");
        Assert.Equal(owned, Everything());
        EndGame();
        StartAtHome();
        Assert.Equal(owned, Everything());
        Assert.Empty(Errors);
    }

    private bool IsThere(int card) => User.Storage.Cards.ContainsKey(card);

    /// <summary>Removes the cards that the content no longer has.</summary>
    private string KeepCards(string owned) => string.Join(
        ", ", owned.Split(", ").Where(part => !part.StartsWith("card ", StringComparison.Ordinal) || IsThere(int.Parse(part[5..part.IndexOf(':')], null))));

    /// <summary>
    /// Returns the chest if it can still be opened: the content has all of its cards, and the bank opens it in the same
    /// way.
    /// </summary>
    private IEnumerable<int> FindChests(int begun, MobileBankItems.BehaviourE behaviour, params int[] cards) =>
        User.Storage.MobileBankItems.Values.Where(item => item.Id == begun && item.Behaviour == behaviour && cards.All(IsThere)).Select(static item => item.Id);

    /// <summary>
    /// Returns the ids of the letter that all players get at first, of the present news, and of the letter with the
    /// contents of a chest that the player had bought if it can no longer be opened.
    /// </summary>
    private IEnumerable<int> FindLetters(bool isChestReturned)
    {
        var now = Clock.GetUtcNow().UtcDateTime;
        return User.Storage.Mailings.Values.Where(letter => letter.Id == (int)Letters.Welcome
            || (letter.Id == (int)Letters.Returned && isChestReturned)
            || (letter.Type == Mailing.TypeE.news && letter.DateStart <= now && letter.DateEnd > now)).Select(static letter => letter.Id).Order();
    }

    /// <param name="name">Name of the folder with the data.</param>
    /// <param name="hours">Time since the player began, in hours.</param>
    /// <param name="file">Path of this source file. The data is in the folder Kept beside it.</param>
    private void Open(string name, int hours = 0, [CallerFilePath] string file = "")
    {
        KillServer();
        foreach (var kept in Directory.GetFiles(Path.Combine(Path.GetDirectoryName(file)!, "Kept", name)))
        {
            File.Copy(kept, Path.Combine(Folder, Path.GetFileName(kept)), overwrite: true);
        }

        // Set the clock to the given time after the player began, which was in the clock's first minute.
        Clock.Advance((new SimulatedClock().GetUtcNow() - Clock.GetUtcNow()).TotalSeconds + 60 + (hours * 3600));
        StartServer();
        Tweaks.Instance.SkipPopupsOnStart = true;
        StartGame();
        Until(static () => ScreenType.Home.IsOpened(), "home");
        StepSeconds(1f);
    }
}
