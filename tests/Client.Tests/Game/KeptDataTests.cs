using System.Runtime.CompilerServices;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Tests.Game;

/// <summary>What players have from earlier games is all there in this one.</summary>
public sealed class KeptDataTests : GameFixture
{
    /// <summary>The player had won a duel, and a second one whose result the server hadn't got when the game was closed.</summary>
    [Fact]
    public void The_first_games_data()
    {
        Open("first");
        Assert.Equal((1000, "Аня ♥ Pie", false, 3), (User.Id.Value, User.Nick.Value, User.IsSoundOn.Value, User.Avatar.Value?.Id));
        Assert.Equal((460, 5000, 2, 2), (User.Gems.Value, User.RatingMax.Value, User.FightsCount.Value, User.WinCount.Value));
        Assert.Equal("a|b;\"ö\"", User.KeyValue["note"]);
        Assert.Equal(
            ["1: 54 of level 2", "2: 45 of level 0", "4: 1 of level 0", "5: 1 of level 0", "6: 1 of level 0", "7: 1 of level 0", "3: 1 of level 0", "8: 1 of level 0"],
            User.AvailCards.Select(static card => $"{card.CardId}: {card.Count} of level {card.LevelIndex}"));
        Assert.Equal([8, 3, 7, 6, 5, 4, 2, 1], User.Decks[1].Cards.Select(static card => card.CardId));
        Assert.Equal([3], User.BankLootboxesInProgress.Keys);

        // A stage came before the one that he was at.
        var stage = User.ChallengeCollectionData.ChallengeCollection[0].CurrentStage!;
        Assert.Equal((1, 1), (stage.Id, stage.TaskCollection[0].Value));
        Assert.Equal([1, 3], User.MailBox.Select(static letter => letter.MailProtoId).Order());
        Assert.Empty(Errors);
    }

    private void Open(string name, [CallerFilePath] string file = "")
    {
        KillServer();
        foreach (var kept in Directory.GetFiles(Path.Combine(Path.GetDirectoryName(file)!, "Kept", name)))
        {
            File.Copy(kept, Path.Combine(Folder, Path.GetFileName(kept)), overwrite: true);
        }

        // They were made in the first seconds of the simulated time.
        Clock.Advance(60);
        StartServer();
        Tweaks.Instance.SkipPopupsOnStart = true;
        StartGame();
        Until(static () => ScreenType.Home.IsOpened(), "home");
        StepSeconds(1f);
    }
}
