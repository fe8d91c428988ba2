/*
 * Checks the film in a card's window: that it plays, pauses, is removed on closing and is rebuilt
 * after an upgrade. The tests open the window through its context and look for the film's parts
 * among the children of the video player's node. They poll with Until, because the film appears
 * some time after the window.
 */
using Kesh.Client.Battle.View;
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Core.Events;
using Kesh.Engine.Ui;

namespace Kesh.Client.Tests.Game;

public sealed class CardFilmTests : GameFixture
{
    [Fact]
    public void A_cards_window_shows_the_cards_film_and_marks_it_as_seen()
    {
        StartAtHome();
        var card = User.AvailCards[0].Card!;
        Open(card.Id);
        Assert.False(User.IsMarkedAsViewedVideo(card.Id));
        var player = Window.GetWindow(ScreenType.CardPopup)!.GetVideoPlayer(VideoPlayerRole.AbilityVideo)!;
        Until(() => User.IsMarkedAsViewedVideo(card.Id), "the film");
        Assert.True(player.Node.GetInChildren<FightView>() is { Units.Count: > 1 });

        // Losing the focus must pause the film and regaining it must resume it, both at once, as
        // no frame is stepped in between.
        Streams.Raise(UiEvent.AppFocusChanged, false);
        Assert.False(player.IsPlaying);
        Streams.Raise(UiEvent.AppFocusChanged, true);
        Assert.True(player.IsPlaying);
        ScreenType.CardPopup.Close();
        StepSeconds(1f);
        // The fight must be gone from the tree once the window has closed, not just hidden in it.
        Assert.Null(player.Node.GetInChildren<FightView>());

        // Mobs have no film, so the card's window doesn't play anything.
        var mob = User.Storage.Cards.Values.First(static card => card.VideoClip == "").Id;
        Open(mob);
        StepSeconds(1f);
        Assert.False(player.IsPlaying || User.IsMarkedAsViewedVideo(mob));
        Assert.Empty(Errors);
    }

    /// <summary>The old film stays until the new one is built. Otherwise, its frame would be empty.</summary>
    [Fact]
    public void After_an_upgrade_the_numbers_in_the_film_are_those_of_the_new_level()
    {
        StartAtHome();
        var card = User.AvailCards.First(User.CanUpgrade);
        // Worked out before the upgrade, while LevelIndex still selects the entry for the coming
        // level. An ExtraDamage of 10 gives a factor of 1.1.
        var next = 1f + (card.Card!.Rarity!.Upgrades[card.LevelIndex].ExtraDamage / 100f);
        ScreenType.CardPopup.Open(new CardWindowContext { CardInfo = card, FullMode = true });
        var player = WaitFor(ScreenType.CardPopup).GetVideoPlayer(VideoPlayerRole.AbilityVideo)!;
        Until(() => FindFactor() == 1f, "the film");
        Press(ScreenType.CardPopup, ButtonRole.Upgrade);
        // The assertion runs at each poll, so a moment without a fully opaque film fails the test
        // at once. A missing factor counts as 0 and keeps the wait going.
        Until(
            () =>
            {
                Assert.Contains(player.Node.Children, static film => film.GetInChildren<FightFilm>()?.Node.Get<AlphaGroup>() is { Alpha: 1f });
                return MathF.Abs((FindFactor() ?? 0f) - next) < 0.05f;
            },
            "the film of the new level");
        Assert.Empty(Errors);

        float? FindFactor() => player.Node.GetInChildren<DamageNumbers>()?.Factor;
    }

    /// <summary>
    /// Builds the card from the storage rather than from the player's collection, so it also works
    /// for mobs.
    /// </summary>
    private void Open(int cardId) =>
        ScreenType.CardPopup.Open(new CardWindowContext { CardInfo = new CardInfo(User.Storage.Cards[cardId]) });
}
