using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Platform.Notifications;
using Kesh.Client.Ui.Screens;
using Kesh.Content.App;
using Kesh.Content.Economy;
using Kesh.Core.Events;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests the notices that remind a player of the game while its window is minimized.</summary>
public sealed class NotificationTests : GameFixture
{
    private string[] Planned => [.. Get<NotificationController>().GetScheduledNotification().Select(static notification => notification.Title)];

    [Fact]
    public void A_minimized_window_reminds_the_player_of_the_game()
    {
        StartAtHome();
        var letter = GetTitle(PushNotifications.TypeE.returnLetter);
        var bonus = GetTitle(PushNotifications.TypeE.dailyBonus);
        Assert.Equal([bonus, letter], Planned);

        // If the player's tokens will be full later, a notification about this is planned too.
        var refill = User.MoneyRegeneration[(int)MoneyId.Token].RecoveryFinishTime;
        refill.Value = Clock.GetUtcNow().UtcDateTime.AddDays(1);
        Assert.Contains(GetTitle(PushNotifications.TypeE.tokensRecovered), Planned);
        refill.Value = default;

        // Players in the tutorial can't get the daily bonus yet, so there is no notification about it.
        var phase = User.TutorialPhaseIndex.Value;
        User.TutorialPhaseIndex.Value = 0;
        Assert.Equal([letter], Planned);
        User.TutorialPhaseIndex.Value = phase;

        Stage.IsMinimized = true;
        Step(2);
        Assert.Null(Stage.Notice);

        // A notice that is due at night waits until the morning. It has appeared after twelve hours, whatever the local
        // time is on this machine.
        Pass(TimeSpan.FromHours(12));
        Step(2);
        Assert.Equal(bonus, Stage.Notice?.Title);
        Assert.NotEmpty(Stage.Notice!.Text);
        Assert.NotNull(Stage.Art.TryFind(Stage.Notice.Picture));
        Pass(TimeSpan.FromSeconds(Find(PushNotifications.TypeE.returnLetter).SendingDelay) + TimeSpan.FromDays(1));
        Step(2);
        Assert.Equal(letter, Stage.Notice?.Title);

        Stage.IsMinimized = false;
        Step(2);
        Assert.Null(Stage.Notice);
    }

    [Fact]
    public void A_player_who_comes_back_or_wants_no_notifications_gets_none()
    {
        StartAtHome();
        Stage.IsMinimized = true;
        Step(2);
        Stage.IsMinimized = false;
        Step(2);
        Pass(TimeSpan.FromHours(12));
        Step(2);
        Assert.Null(Stage.Notice);

        Get<UserNotificationManager>().IsNotificationsEnabled = false;
        Until(() => User.KeyValue.ContainsKey(UserNotificationManager.IS_NOTIFICATIONS_ENABLED), "the server's answer");
        EndGame();
        StartAtHome();
        Assert.False(Get<UserNotificationManager>().IsNotificationsEnabled);
        Stage.IsMinimized = true;
        Step(2);
        Pass(TimeSpan.FromHours(12));
        Step(2);
        Assert.Null(Stage.Notice);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_player_who_minimized_the_window_before_the_game_had_loaded_is_reminded_too(bool isReloaded)
    {
        if (isReloaded)
        {
            StartAtHome();
            Stage.IsMinimized = true;
            Step(2);
            Streams.Raise(SyncEvent.ReloadApp);
            Until(() => !ScreenType.Home.IsOpened(), "the loader");
        }
        else
        {
            Tweaks.Instance.SkipPopupsOnStart = true;
            StartGame();
            Stage.IsMinimized = true;
        }

        WaitFor(ScreenType.Home);
        Pass(TimeSpan.FromHours(12));
        Step(2);
        Assert.Equal(GetTitle(PushNotifications.TypeE.dailyBonus), Stage.Notice?.Title);
    }

    private PushNotifications Find(PushNotifications.TypeE type) => User.Storage.PushNotifications.Values.First(template => template.Type == type);

    private string GetTitle(PushNotifications.TypeE type) => Find(type).Title;
}
