using Kesh.Client.DevTools;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>Developers' commands in the whole game.</summary>
public sealed class DeveloperTests : GameFixture
{
    [Fact]
    public void A_command_changes_the_player_for_good()
    {
        StartAtHome();
        Run("set_money 2 1234", "add_card 1 7", "set_rating 900");

        // The state follows the last reply.
        Until(() => User.RatingMax.Value == 900, "the new rating");
        var count = CountOf(1);
        Assert.Equal((1234, 900), (User.Gold.Value, User.RatingMax.Value));
        Assert.True(count >= 7);
        EndGame();
        StartAtHome();
        Assert.Equal((1234, 900, count), (User.Gold.Value, User.RatingMax.Value, CountOf(1)));
    }

    [Fact]
    public void A_prepared_player_comes_with_a_reload_and_commands_go_on_behind_it()
    {
        StartAtHome();
        Run("user_import 2", "add_hard 1", "fix_decks");
        Assert.True(ScreenType.Home.IsOpened());
        Assert.Equal(20_001, User.Gems.Value);
        Assert.All(User.Decks, static deck => Assert.Equal(8, deck.Cards.Count));
        Run("user_wipe", "reload");
        Assert.True(User.Gems.Value < 1000);
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_career_and_offers_go_as_developers_want()
    {
        StartAtHome();
        Run("skip_stage_to 2", "complete_career_quest", "add_offer_by_id 2");
        var career = User.ChallengeCollectionData.ChallengeCollection[0];
        Assert.Equal((1, 1), (career.CurrentStage!.Id, career.CurrentStage.GetCompletedTasksNum()));
        Assert.True(User.Offers.ContainsKey(2));
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_video_can_be_watched_at_home()
    {
        StartAtHome();
        var rewarded = 0;
        Streams.Raise(UiEvent.PlayVideoAd, new VideoAdContext("offer") { OnRewarded = _ => rewarded++ });
        WaitFor(ScreenType.VideoStub);
        WaitFor(ScreenType.Home);
        Assert.Equal(1, rewarded);
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    private int CountOf(int cardId) => User.AvailCards.First(card => card.CardId == cardId).Count;

    private void Run(params string[] commands)
    {
        var running = CommandLine.Run(commands);
        Until(() => running.IsCompleted, string.Join("; ", commands));
    }
}
