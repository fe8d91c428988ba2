/*
 * Checks which music SoundController plays in each phase of the app and how the switches for music
 * and sound act on playing sounds and on the mixer. The test class is itself the ISoundSwitches
 * that the controller watches, so tests flip _music and _sound directly. Effects are requested
 * through the SoundEvent stream, as game code would do. Heard and Volumes then read the result
 * from the sound system and the mixer.
 */
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Tests.Foundation;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Audio;
using R3;

namespace Kesh.Client.Tests.Platform;

public sealed class SoundControllerTests : SceneTest, ISoundSwitches
{
    private readonly AppContext _app = new();
    private readonly DB _facts = new();
    private readonly NewPlayer _player = new();
    private readonly SoundSystem _sounds;
    private readonly SoundController _controller;
    private readonly ReactiveProperty<bool> _music = new(true);
    private readonly ReactiveProperty<bool> _sound = new(true);

    public SoundControllerTests()
    {
        // The tutorial has one phase, a fight. At index 0 the player is still in it, and index 1
        // means that the tutorial is over.
        _facts.Add(new TutorialPhaseConf { PhaseType = PhaseType.Fight });
        _sounds = new SoundSystem(Stage, Scenes);
        var settings = new SoundSettings
        {
            Mixer = Stage.Audio.Mixer,
            LoadingMusic = new(Chain("loading", isMusic: true)),
            BaseMusic = new(Chain("base", isMusic: true)),
            BattleMusic = new(Chain("battle", isMusic: true)),
        };
        _controller = new SoundController(settings, _sounds, this, _app, new TutorialManager(_facts, _player), Stage);
        _controller.Initialize();
    }

    public ReadOnlyReactiveProperty<bool> IsMusicOn => _music;

    public ReadOnlyReactiveProperty<bool> IsSoundOn => _sound;

    /// <summary>
    /// The controller ends before the base class takes down the stage and the loop that it works
    /// with.
    /// </summary>
    public override void Dispose()
    {
        _controller.Dispose();
        base.Dispose();
    }

    [Fact]
    public void The_music_follows_the_games_phase_but_ignores_a_home_screen_that_is_only_passed()
    {
        _app.AppPhase.Value = AppPhase.Battle;
        _app.AppPhase.Value = AppPhase.Loading;
        Assert.Equal("loading", Heard());
        // The tutorial still has its fight ahead, so the home screen is only passed on the way
        // there and the loading music goes on.
        _app.AppPhase.Value = AppPhase.Base;
        Assert.Equal("loading", Heard());
        // With the tutorial finished, the home screen is a real stop and gets its own music below.
        _player.TutorialPhaseIndex = 1;
        _app.AppPhase.Value = AppPhase.Battle;
        Assert.Equal("battle", Heard());
        _app.AppPhase.Value = AppPhase.Base;
        Assert.Equal("base", Heard());
    }

    [Fact]
    public void Switching_sounds_off_ends_effects_at_once_and_silences_music_in_the_mixer()
    {
        _app.AppPhase.Value = AppPhase.Battle;
        Streams.Raise(SoundEvent.ExecuteChain, Chain("hit", isMusic: false), (object?)null);
        Assert.Equal("hit battle", Heard());
        _sound.Value = false;
        _music.Value = false;
        Loop.Step(0.01);
        // The effect is gone, but the music keeps running unheard, so it can go on from its place
        // when it is switched on again.
        Assert.Equal("battle", Heard());
        Assert.Equal((-80f, -80f), Volumes());
        _sound.Value = _music.Value = true;
        Loop.Step(0.01);
        Assert.Equal((0f, 0f), Volumes());

        // The override silences both groups while the two switches stay on. It acts at once,
        // without a frame in between, and is lifted by the same owner that set it.
        _controller.SetDisableOverride(this, true);
        Assert.Equal((-80f, -80f), Volumes());
        _controller.SetDisableOverride(this, false);
        Assert.Equal((0f, 0f), Volumes());
    }

    [Fact]
    public void A_level_plays_requested_sounds_until_it_ends()
    {
        // Otherwise this controller would react to the same app and mixer as the level's own.
        // Dispose runs again after the test, so the controller must accept a second call.
        _controller.Dispose();
        var assets = new GameAssets(Stage, "");
        var level = new Level(null, Loop, bindings =>
        {
            bindings.Instance<ISoundSwitches>(this);
            bindings.Instance(_app);
            bindings.Instance(new TutorialManager(_facts, _player));
            bindings.Instance(Stage);
            bindings.Instance(Scenes);
            bindings.AddSounds(Stage, assets);
        });
        var sounds = level.Get<SoundSystem>();
        Streams.Raise(SoundEvent.ExecuteChain, Chain("hit", isMusic: false), (object?)null);
        Assert.Single(sounds.Current);
        level.Dispose();
        Loop.Step(0.01);
        Streams.Raise(SoundEvent.ExecuteChain, Chain("hit", isMusic: false), (object?)null);
        // Destroyed sounds may still be listed, so the check is that none is alive, not that the
        // list is empty.
        Assert.DoesNotContain(sounds.Current, sound => !sound.IsDestroyed);
    }

    /// <summary>
    /// The clip is silence of 9000 samples at 1000 per second. Its 9 seconds outlast each test, so
    /// an effect that disappears was stopped and didn't just end.
    /// </summary>
    private static SoundActionChainConfig Chain(string name, bool isMusic) => new()
    {
        Actions =
        [
            new SoundAction(SoundActionType.Play, new(new SoundContainerConfig
            {
                ConfigPath = name,
                IsMusic = isMusic,
                Loop = isMusic,
                Clips = [new() { Clip = new(new AudioClip(name, new float[9000], 1, 1000)) }],
            })),
        ],
    };

    private (float Music, float Effects) Volumes() =>
        (Stage.Audio.Mixer.GetFloat("MusicVolume"), Stage.Audio.Mixer.GetFloat("SfxVolume"));

    /// <summary>
    /// Lets two short frames pass so that a change of phase can take effect, then joins the names
    /// in the order of the current sounds. A replaced piece that was still playing would show up as
    /// a second name.
    /// </summary>
    private string Heard()
    {
        Loop.Step(0.01);
        Loop.Step(0.01);
        return string.Join(' ', _sounds.Current.Select(sound => sound.Container?.ConfigPath));
    }

    /// <summary>
    /// A player without money, cards or rating. Only the tutorial index can be changed, because the
    /// choice of music depends on it.
    /// </summary>
    private sealed class NewPlayer : IPlayer
    {
        public int Rating => 0;

        public int RatingMax => 0;

        public int TutorialPhaseIndex { get; set; }

        public int GetMoney(int code) => 0;

        public int GetSkill(string code) => 0;

        public bool HasCard(int cardId) => false;

        public string? GetValue(string key) => null;

        public void SetValue(string key, string value)
        {
        }
    }
}
