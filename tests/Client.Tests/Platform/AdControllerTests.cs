/*
 * Plays reward videos on a simulated phone and checks which answer the game gets and what is left
 * on the screen afterwards. Play raises the same UI event for each request; the controller reacts
 * to it, and the callbacks write the outcome into _answers. Tests step frames, compare that list
 * and finish with AssertQuietEnd. The constructor starts the app first, because the controller
 * needs App, and Initialize has to run before a video is requested.
 */
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Platform.Phone;
using Kesh.Client.Tests.Ui;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Platform;

/// <summary>
/// Tests videos that give a reward, with the real windows. The simulated phone, which is part of the game, plays the
/// videos.
/// </summary>
public sealed class AdControllerTests : ScreenFixture
{
    private readonly UserInfo _user = new(new ServerTime(TimeProvider.System), new PersistentSettings());
    private readonly Tweaks _tweaks = new();
    private readonly PhoneVideos _phone;
    private readonly AdController _ads;
    /// <summary>
    /// Collects the outcomes in the order in which they arrive, so a comparison with the whole list
    /// also reveals a second or unwanted answer.
    /// </summary>
    private readonly List<string> _answers = [];

    public AdControllerTests()
    {
        var folder = AssetFolder.Path("screens");
        foreach (var file in Directory.EnumerateFiles(folder, "*.xml", SearchOption.AllDirectories))
        {
            Files[Path.GetRelativePath(folder, file).Replace('\\', '/')] = File.ReadAllText(file);
        }

        Start(Files["LoaderScreenInstaller.xml"]);
        Step(60);
        _phone = new PhoneVideos(_tweaks);
        _ads = new AdController(App, _user, _phone, DB.Load(DB.PackedFolder));
        _ads.Initialize();
    }

    public override void Dispose()
    {
        // The controller goes first, while the app that it was given still exists.
        _ads.Dispose();
        base.Dispose();
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_video_that_is_watched_to_its_end_gives_the_reward_once(bool isMusicOn)
    {
        // Both settings are tested because the video switches music off: afterwards the player's
        // own choice must return, not simply music that is on.
        _user.IsMusicOn.Value = isMusicOn;
        Play();
        Step(60);
        Assert.True(ScreenType.VideoStub.IsOpened());
        Assert.False(_user.IsMusicOn.Value);
        Assert.Empty(_answers);
        Step(5 * 60);
        Assert.Equal(["reward chest"], _answers);
        AssertQuietEnd(isMusicOn);

        // The next video starts from the beginning.
        Play();
        // After 60 frames there must be no second reward yet. A video that continued from the old
        // position would already have ended.
        Step(60);
        Assert.Single(_answers);
    }

    [Fact]
    public void A_player_who_closes_a_video_early_gets_no_reward()
    {
        Play();
        Step(60);
        ScreenType.VideoStub.Close();
        // Waits as long as a full video takes, so a reward that came late would show up in the
        // list.
        Step(5 * 60);
        Assert.Equal(["cancel chest"], _answers);
        AssertQuietEnd(true);
    }

    [Theory]
    [InlineData(VideoCourse.Close, "cancel chest")]
    [InlineData(VideoCourse.None, "none chest")]
    [InlineData(VideoCourse.Fail, "error chest")]
    public void Developers_can_choose_how_a_video_ends(VideoCourse course, string answer)
    {
        _phone.Course = course;
        Play();
        Step(5 * 60);
        Assert.Equal([answer], _answers);
        AssertQuietEnd(true);
    }

    [Fact]
    public void A_second_request_doesnt_disturb_the_running_video()
    {
        Play();
        Step(30);
        Play();
        // The second request fails at once, before another frame passes, and the first video still
        // earns its reward later.
        Assert.Equal(["error chest"], _answers);
        Step(5 * 60);
        Assert.Equal(["error chest", "reward chest"], _answers);
        AssertQuietEnd(true);
    }

    [Fact]
    public void A_video_counts_as_available_only_after_it_has_been_so_for_a_while()
    {
        Step(60);
        _phone.Course = VideoCourse.None;
        Step(4 * 60);
        Assert.False(App.IsAdAvail.Value);
        _phone.Course = VideoCourse.Play;
        // After 60 frames the video still counts as unavailable, and after 150 it is available, so
        // the delay lies between these two.
        Step(60);
        Assert.False(App.IsAdAvail.Value);
        Step(90);
        Assert.True(App.IsAdAvail.Value);
    }

    private void Play() => Streams.Raise(UiEvent.PlayVideoAd, new VideoAdContext("chest")
    {
        OnRewarded = placement => _answers.Add($"reward {placement}"),
        OnError = placement => _answers.Add($"error {placement}"),
        OnCanceled = placement => _answers.Add($"cancel {placement}"),
        OnNotAvailable = placement => _answers.Add($"none {placement}"),
    });

    /// <summary>
    /// The screens have to be gone and the music setting back at its earlier value. Tests that pass
    /// true without setting the music rely on it being on for a new user.
    /// </summary>
    private void AssertQuietEnd(bool isMusicOn)
    {
        Assert.Equal(isMusicOn, _user.IsMusicOn.Value);
        Assert.False(ScreenType.VideoStub.IsOpened());
        Assert.False(ScreenType.LoadingSplashScreen.IsOpened());
    }
}
