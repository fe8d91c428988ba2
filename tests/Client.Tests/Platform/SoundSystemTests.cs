/*
 * Checks SoundSystem on a simulated clock: limits, fades, owners, priorities, ducking, background
 * music and the reuse of sound objects. Tests build containers and chains from silent clips whose
 * length is their only content, start them with Play or Execute, and let time pass with Run. They
 * then look at Current, which also lists sounds that are still fading out, and at the instance
 * count of the container. Since time advances only through the loop, the expected volumes and
 * positions can be worked out from the lengths given.
 */
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Tests.Foundation;
using Kesh.Client.Ui.Sounds;
using Kesh.Engine.Audio;
using Kesh.Engine.Tree;
using Kesh.Testing;

namespace Kesh.Client.Tests.Platform;

public sealed class SoundSystemTests : SceneTest
{
    private const double Frame = 1.0 / 60;

    private readonly SoundSystem _sounds;

    public SoundSystemTests() => _sounds = new SoundSystem(Stage, Scenes);

    public override void Dispose()
    {
        _sounds.Dispose();
        base.Dispose();
    }

    [Theory]
    [InlineData(MaxSoundBehavior.StealNewest)]
    [InlineData(MaxSoundBehavior.StealOldest)]
    public void A_sound_above_the_limit_is_refused_or_replaces_the_oldest_one(MaxSoundBehavior behavior)
    {
        // With StealNewest the third request is refused. With StealOldest it plays and the first
        // sound fades out over the 0.2 seconds of Decay.
        var hit = new SoundContainerConfig { Clips = [Clip(3)], InstanceLimit = 2, Decay = 0.2f, MaxSoundBehavior = behavior };
        _sounds.Play(hit, null);
        var oldest = _sounds.Current[0];
        _sounds.Play(hit, null);
        _sounds.Play(hit, null);
        // A sound that is being killed no longer counts towards the limit, although it stays in
        // Current until its fade ends. That is why there can be three sounds but two instances.
        Assert.Equal(2, hit.InstanceCount);
        Assert.Equal(behavior == MaxSoundBehavior.StealOldest, oldest.Killing);
        Assert.Equal(behavior == MaxSoundBehavior.StealOldest ? 3 : 2, _sounds.Current.Count);

        // Half of the decay has passed, so a killed sound is at about 0.5. After 0.3 seconds in
        // total it is gone.
        Run(0.1);
        Assert.Equal(oldest.Killing, oldest.Volume < 0.6f);
        Run(0.2);
        Assert.Equal((2, 2), (_sounds.Current.Count, hit.InstanceCount));
        Run(3);
        Assert.Equal((0, 0), (_sounds.Current.Count, hit.InstanceCount));
    }

    [Fact]
    public void A_sound_isnt_played_again_before_its_interval_is_over()
    {
        var hit = new SoundContainerConfig { Clips = [Clip(3)], PlayInterval = 0.5f };
        _sounds.Play(hit, null);
        Run(0.3);
        _sounds.Play(hit, null);
        Assert.Single(_sounds.Current);
        // Now 0.6 seconds have passed since the sound that played, but only 0.3 since the refused
        // request. A refusal must therefore not restart the interval.
        Run(0.3);
        _sounds.Play(hit, null);
        Assert.Equal(2, _sounds.Current.Count);
    }

    /// <summary>The game shows everything that it has missed in one frame.</summary>
    [Fact]
    public void After_a_standstill_few_hits_and_shots_are_heard_but_all_important_sounds()
    {
        var assets = new SoundAssets(Stage.Audio);
        var links = new GameAssets(Stage, "");
        assets.AddTo(links);
        ResourceManagerExt.Source = links;
        var units = SoundAssets.ReadSettings(mixer: null).Units.Values;
        string[] important = ["battle/castle-hit", "battle/castle-fall", "music/battle", "music/battle-fight", "battle/round-win", "ui/victory"];
        // The second round shows that the allowance for unit sounds is renewed with each frame.
        for (var frame = 1; frame < 3; frame++)
        {
            foreach (var chain in units.SelectMany(static unit => new[] { unit.AttackStart, unit.AttackImpact, unit.Hit, unit.Death }))
            {
                _sounds.Execute(chain?.Asset, Stage.Root);
            }

            // These come after the flood of unit sounds, so they are heard only if that limit
            // doesn't apply to them.
            foreach (var name in important)
            {
                _sounds.Execute(assets.GetChain(name), null);
            }

            var heard = _sounds.Current.Select(static sound => sound.Container?.ConfigPath).ToHashSet();
            Assert.Superset(important.ToHashSet(), heard!);
            // Five new unit sounds are let through per frame, and those of the first frame are
            // still playing in the second: 6 + 5 = 11, then 6 + 10 = 16. The set counts a repeated
            // name once.
            Assert.Equal(important.Length + (5 * frame), heard.Count);
            Run(Frame);
        }
    }

    [Fact]
    public void Music_that_two_objects_play_continues_until_both_have_stopped_it()
    {
        var (shop, deck, stranger) = (new object(), new object(), new object());
        var music = new SoundContainerConfig { Clips = [Clip(3)], SingleInstance = true, Loop = true, FadeOut = 1, ClipSwitchFadeIn = 0.2f };
        _sounds.Play(music, shop);
        _sounds.Play(music, deck);
        // A single instance is shared: the second request adds an owner to the playing sound
        // instead of starting another.
        var sound = Assert.Single(_sounds.Current);
        // The stranger never played the music, so its request changes nothing. After the shop has
        // stopped it, the deck still holds it.
        _sounds.Stop(music, stranger);
        _sounds.Stop(music, shop);
        Assert.False(sound.Stopping);
        // Without a container, Stop ends whatever this owner plays. The deck was the last owner,
        // so the fade of one second begins and is half done after 0.5 seconds.
        _sounds.Stop(deck);
        Assert.True(sound.Stopping);
        Run(0.5);
        Assert.InRange(sound.Volume, 0.4f, 0.6f);

        // The music is still fading out when it is requested again. The same sound must then become loud again.
        _sounds.Play(music, shop);
        Run(2);
        Assert.Equal((1f, false), (sound.Volume, sound.Stopping));
        Assert.Same(sound, Assert.Single(_sounds.Current));
    }

    [Fact]
    public void Music_that_was_stopped_before_the_player_could_hear_it_isnt_heard_at_all()
    {
        var (loading, home) = (new SoundContainerConfig { Clips = [Clip(3)], FadeOut = 1 }, new SoundContainerConfig { Clips = [Clip(3)] });
        // In an unseen step time passes without output to the player. The loading music would
        // normally fade for a second, but as nobody has heard it, it must vanish at once.
        Stage.Loop.StepUnseen(Frame);
        _sounds.Play(loading, null);
        Stage.Loop.StepUnseen(Frame);
        _sounds.Stop(loading, null);
        _sounds.Play(home, null);
        Run(Frame);
        Assert.Same(home, Assert.Single(_sounds.Current).Container);
    }

    [Fact]
    public void A_sound_fades_before_its_end_and_a_loop_changes_its_clips()
    {
        var breath = new SoundContainerConfig { Clips = [Clip(3)], FadeOut = 1 };
        _sounds.Play(breath, null);
        // A fade of one second in a clip of three begins at 2.0, so the sound is untouched at 1.9,
        // stopping at 2.1 and gone at 3.1.
        Run(1.9);
        Assert.False(_sounds.Current[0].Stopping);
        Run(0.2);
        Assert.True(_sounds.Current[0].Stopping);
        Run(1);
        Assert.Empty(_sounds.Current);

        var night = new SoundContainerConfig { Clips = [Clip(4), Clip(1, 0.5f)], Loop = true, LoopsCountBeforeResetClip = 2, Playlist = PlaylistType.Direct };
        _sounds.Play(night, null);
        // The clip of 4 seconds plays twice before the next one follows, so the change is due at
        // 8.0. At 7.1 the volume is full, at 7.6 it is on its way down, and at 8.1 the second clip
        // plays at its own volume of 0.5.
        Run(7.1);
        Assert.Equal(1f, _sounds.Current[0].Volume);
        Run(0.5);
        Assert.InRange(_sounds.Current[0].Volume, 0.3f, 0.7f);
        Run(0.5);
        Assert.Equal(0.5f, _sounds.Current[0].Volume);
    }

    [Fact]
    public void A_fanfare_lowers_the_music_quickly_and_the_music_comes_back_slowly()
    {
        var music = Stage.Audio.Mixer.Music;
        var fanfare = new SoundContainerConfig { Clips = [Clip(2)], Duck = -28 };
        _sounds.Play(fanfare, null);
        // The music is partly lowered after 0.1 seconds and fully after 0.3. The fanfare ends at
        // 2.0, and at 2.5 the music is still on its way back, so the return takes longer than the
        // drop.
        Run(0.1);
        Assert.InRange(music.Lowered, -20f, -10f);
        Run(0.2);
        Assert.Equal(-28f, music.Lowered);
        Run(2.2);
        Assert.InRange(music.Lowered, -20f, -10f);
        Run(0.8);
        Assert.Equal(0f, music.Lowered);

        // The player has switched the sound effects off, so the fanfare must not lower the music.
        Stage.Audio.Mixer.SetFloat("SfxVolume", -80f);
        _sounds.Play(fanfare, null);
        Run(0.3);
        Assert.Equal(0f, music.Lowered);
    }

    [Fact]
    public void Music_that_joins_later_starts_at_the_same_position()
    {
        var strings = new SoundContainerConfig { Clips = [Clip(3)], Loop = true, SingleInstance = true };
        var drums = new SoundContainerConfig { Clips = [Clip(3)], Loop = true, SingleInstance = true, InStepWith = new(strings) };
        _sounds.Play(strings, null);
        // After 4 seconds the strings are 1 second into their second round. Half a second later
        // both must be at 1.5, whereas drums started from the beginning would be at 0.5.
        Run(4);
        _sounds.Play(drums, null);
        Run(0.5);
        Assert.Equal(1.5f, _sounds.Current[1].Position, 2);
        Assert.Equal(_sounds.Current[0].Position, _sounds.Current[1].Position, 3);
    }

    [Fact]
    public void Clips_follow_the_language_of_the_device()
    {
        var greeting = new SoundContainerConfig
        {
            Clips = [Clip(1) with { LocalizedEntries = [new LocalizedAudioEntry { Language = "Russian", Clip = Clip(2).Clip }] }],
        };
        // The lengths tell the clips apart: 2 seconds is the Russian one, and Italian has no
        // entry, so it falls back to the general clip of 1 second.
        Assert.Equal([2f, 1f], new[] { "Russian", "Italian" }.Select(language => greeting.GetClipItem(language)!.Clip!.Asset!.Length));
    }

    [Fact]
    public void Shuffling_never_plays_a_clip_twice_in_a_row()
    {
        var two = new SoundContainerConfig { Clips = [Clip(1), Clip(2)], Playlist = PlaylistType.Shuffle };
        // With two clips, avoiding a repeat leaves strict alternation. The expected order begins
        // with the second clip.
        Assert.Equal([2f, 1f, 2f, 1f], Enumerable.Range(0, 4).Select(_ => two.GetClipItem("English")!.Clip!.Asset!.Length));
    }

    [Fact]
    public void A_chain_isnt_played_during_a_more_important_one_and_stops_a_less_important_one()
    {
        var (win, hit) = (Chain(Clip(1)), Chain(Clip(1)));
        var fanfare = new SoundActionChainConfig { Actions = Chain(Clip(2)).Actions, HiPriorityChains = [new(win)], LowPriorityChains = [new(hit)] };
        _sounds.Execute(win, null);
        // The more important chain is still playing, so this request is dropped and not kept for
        // later. Once that chain is over, the same request succeeds below.
        _sounds.Execute(fanfare, null);
        Assert.Single(_sounds.Current);
        Run(1.1);

        // The hit belongs to another owner than the fanfare. Priority works between chains, so it
        // must be stopped all the same.
        _sounds.Execute(hit, new object());
        _sounds.Execute(fanfare, null);
        Run(0.05);
        Assert.Same(fanfare.Actions[0].Container.Asset, Assert.Single(_sounds.Current).Container);
    }

    [Fact]
    public void Background_music_can_return_to_the_previous_piece()
    {
        var (home, shop) = (Chain(Clip(9)), Chain(Clip(9)));
        Assert.True(_sounds.BackgroundTo(home));
        // There is no earlier piece yet, so nothing changes and the result is false. The same goes
        // for asking for the piece that already plays, as with the shop below.
        Assert.False(_sounds.BackgroundToPrevious());
        Assert.True(_sounds.BackgroundTo(shop));
        Assert.False(_sounds.BackgroundTo(shop));
        Run(Frame);
        Assert.Same(shop.Actions[0].Container.Asset, Assert.Single(_sounds.Current).Container);
        Assert.True(_sounds.BackgroundToPrevious());
        Run(Frame);
        var playing = Assert.Single(_sounds.Current);
        // Resetting to the piece that already plays must keep the same sound and not start it from
        // the beginning. Resetting to null ends the background music.
        _sounds.BackgroundResetTo(home);
        Run(Frame);
        Assert.Same(playing, Assert.Single(_sounds.Current));
        _sounds.BackgroundResetTo(null);
        Run(Frame);
        Assert.Empty(_sounds.Current);
    }

    [Fact]
    public void Sound_objects_are_used_again_and_steady_frames_allocate_nothing()
    {
        using var log = new CapturedLog();
        var hit = new SoundContainerConfig { Clips = [Clip(10)] };
        for (var i = 0; i < 11; i++)
        {
            _sounds.Play(hit, Stage.Root);
        }

        // Count covers the sound objects that exist, playing or idle, while Current holds only the
        // active ones.
        Assert.Equal(11, _sounds.Count);
        // The first frames may still allocate while things are set up, so measuring begins only
        // after half a second. The clips last 10 seconds, so no sound ends during the measurement.
        Run(0.5);
        Assert.Equal(0, Allocations.OfSteady(() => Run(0.2)));
        Run(10);
        _sounds.Play(hit, null);
        // The eleven sounds have ended, and the new one takes over an idle object, so the total
        // stays at 11.
        Assert.Equal((11, 1), (_sounds.Count, _sounds.Current.Count));

        // A sound without its clip causes one line in the log, and must not count as playing.
        var missing = new SoundContainerConfig { InstanceLimit = 1 };
        _sounds.Play(missing, null);
        // Long enough for the last hit of 10 seconds to end as well, so Current must be empty.
        Run(11);
        Assert.Equal((0, 0), (missing.InstanceCount, _sounds.Current.Count));
        Assert.Single(log.Lines);
    }

    /// <summary>
    /// A silent mono clip with 1000 samples per second, so 0.5 seconds would be 500 samples. The
    /// length also serves as its name.
    /// </summary>
    private static AudioClipItem Clip(float seconds, float volume = 1f) =>
        new() { Clip = new(new AudioClip($"{seconds}", new float[(int)(seconds * 1000)], 1, 1000)), Volume = volume };

    /// <summary>
    /// Each call creates a new container, so tests can tell chains apart by the container that is
    /// playing.
    /// </summary>
    private static SoundActionChainConfig Chain(AudioClipItem clip) =>
        new() { Actions = [new SoundAction(SoundActionType.Play, new AssetLink<SoundContainerConfig>(new SoundContainerConfig { Clips = [clip] }))] };

    /// <summary>
    /// Advances in single frames, because fades and limits are worked out frame by frame. The time
    /// is rounded to whole frames: 0.1 seconds are 6 frames and 0.05 are 3.
    /// </summary>
    private void Run(double seconds)
    {
        for (var i = 0; i < Math.Round(seconds / Frame); i++)
        {
            Loop.Step(Frame);
        }
    }
}
