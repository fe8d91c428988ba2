/*
 * Plays the opinion windows by pressing their buttons in a running game. Ask makes the question
 * due and queues it; from there PopupLike leads to the stars or, on Cancel, to PopupReview, and
 * three stars lead to PopupReview as well. ChangeGame puts every page that the game wants to open
 * into _pages, where the tests look for the store or the feedback form. IsDue asks the controller
 * directly, without a window.
 */
using Kesh.Client.App.StartPopups;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Platform.RateUs;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Input;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Tests the windows that ask whether the player likes the game, up to the web page that the answer opens.
/// </summary>
public sealed class OpinionTests : GameFixture
{
    private readonly List<Uri> _pages = [];

    [Fact]
    public void A_player_who_likes_the_game_can_rate_it_once()
    {
        Ask();
        Press(ScreenType.PopupLike, ButtonRole.Ok);
        Press(ScreenType.PopupRateUs, ButtonRole.Star5);
        Press(ScreenType.PopupRateUs, ButtonRole.Star4);
        Press(ScreenType.PopupRateUs, ButtonRole.Ok);
        WaitFor(ScreenType.Home);
        Assert.Equal("/store", Assert.Single(_pages).AbsolutePath);

        // The game may only end once no answer is due, so that the values checked after the
        // restart are those that the server has dealt with.
        Until(() => !Game.IsAnswerDue, "the server's answer");
        EndGame();
        StartAtHome();
        // Five stars were pressed before four, so the last choice counts.
        Assert.Equal((4, 1), (User.AppRate, User.AppRateShown));
        Pass(TimeSpan.FromDays(30));
        Assert.False(IsDue());
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_player_who_is_less_happy_can_say_why(bool likes)
    {
        Ask();
        Press(ScreenType.PopupLike, likes ? ButtonRole.Ok : ButtonRole.Cancel);
        if (likes)
        {
            Press(ScreenType.PopupRateUs, ButtonRole.Star3);
            Press(ScreenType.PopupRateUs, ButtonRole.Ok);
        }

        Press(ScreenType.PopupReview, ButtonRole.Ok);
        Press(ScreenType.PhonePage, ButtonRole.Ok);
        WaitFor(ScreenType.Home);
        Assert.Equal("#feedback", Assert.Single(_pages).Fragment);
        // A player who presses Cancel in the first window never sees the stars, so the rating
        // stays 0.
        Assert.Equal(likes ? 3 : 0, User.AppRate);
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_Escape_key_doesnt_say_that_the_player_dislikes_the_game()
    {
        Ask();
        WaitFor(ScreenType.PopupLike);
        StepSeconds(1f);
        Strike(Key.Escape);
        StepSeconds(0.5f);
        // The open window alone hasn't raised the count of questions yet.
        Assert.Equal((true, 0), (ScreenType.PopupLike.IsOpened(), User.AppRateShown));
    }

    [Theory]
    [InlineData(ButtonRole.Exit)]
    [InlineData(ButtonRole.Cancel)]
    public void Players_can_close_each_question_without_answering(ButtonRole way)
    {
        Ask();
        Press(ScreenType.PopupLike, ButtonRole.Ok);
        Leave(ScreenType.PopupRateUs);
        // Closing the stars leads home and not to this window, so the test has to open it itself.
        ScreenType.PopupReview.Open();
        Leave(ScreenType.PopupReview);
        Assert.Empty(_pages);

        void Leave(ScreenType screen)
        {
            var button = WaitFor(screen).GetButton(way)!.Button;
            StepSeconds(0.6f);
            button.Click();
            WaitFor(ScreenType.Home);
        }
    }

    [Fact]
    public void Players_arent_asked_too_early_too_often_or_forever()
    {
        StartAtHome();
        var settings = User.Storage.GameSettings;
        Assert.False(IsDue());
        User.RatingMax.Value = settings.RateWindowRating;
        // Each round uses up one question. If three are allowed, the question is due three times,
        // and each time the cooldown blocks it directly afterwards. The extra second takes the
        // clock beyond the cooldown.
        for (var i = 0; i < settings.RateWindowCountShow; i++)
        {
            Assert.True(IsDue());
            User.AppRateShown++;
            User.AppRateTime = Clock.GetUtcNow().UtcDateTime;
            Assert.False(IsDue());
            Pass(TimeSpan.FromSeconds(settings.RateWindowCooldown + 1));
        }

        // The last cooldown is over too, so what holds the question back now is the number of
        // times it was shown.
        Assert.False(IsDue());
    }

    protected override GameOptions ChangeGame(GameOptions options) => options with { OpenPage = _pages.Add };

    private void Ask()
    {
        StartAtHome();
        User.RatingMax.Value = User.Storage.GameSettings.RateWindowRating;
        Tweaks.Instance.SkipPopupsOnStart = false;
        Assert.True(Get<RateUsQueueAdder>().TryEnqueue());
    }

    private bool IsDue()
    {
        // Players_arent_asked_too_early_too_often_or_forever doesn't call Ask, so the tweak must
        // be set here too.
        Tweaks.Instance.SkipPopupsOnStart = false;
        return Get<RateUsController>().CanShow();
    }
}
