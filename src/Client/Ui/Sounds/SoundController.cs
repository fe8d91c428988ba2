/*
 * Turns sound events into calls on the sound system, and keeps the mixer volumes and background
 * music in line with the player's switches and the app's phase. `Initialize` makes all the
 * subscriptions and `Dispose` ends them. Sound events go straight to the sound system, whereas
 * switch and phase changes only set a flag, which `ApplyChanges` handles at the end of the frame.
 * Mute overrides and changes of the audio output skip the flags and set the volumes at once.
 */
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.User;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Ui.Sounds;

using Chain = SoundActionChainConfig;
using Container = SoundContainerConfig;

/// <summary>Connects the sound system to events, to the app's phase and to the player's settings.</summary>
public sealed class SoundController(
    SoundSettings soundSettings,
    SoundSystem soundSystem,
    ISoundSwitches userInfo,
    AppContext appContext,
    TutorialManager tutorialManager,
    Stage stage) : IInitializable, IDisposable
{
    private readonly Flag _muteSoundsFlags = new();
    private readonly CompositeDisposable _disposable = [];
    /// <summary>
    /// Set by the subscriptions in `Initialize` and cleared by `ApplyChanges`.
    /// </summary>
    private bool _switchesChanged;
    private bool _phaseChanged;

    /// <summary>
    /// Keeps no state here; the setter makes the same call as the PauseAllSounds event.
    /// </summary>
    public bool IsPaused
    {
        get => soundSystem.IsPaused;
        set => soundSystem.PauseAllSounds(value);
    }

    /// <summary>Mutes all sounds while at least one owner has set this to true.</summary>
    public void SetDisableOverride(object owner, bool value)
    {
        _muteSoundsFlags.Toggle(owner, value);
        OnSettingsChanged();
    }

    public void Initialize()
    {
        OnSettingsChanged();
        stage.Audio.OutputChanged += OnSettingsChanged;
        // The type arguments must match those of the raised event exactly, or the handler isn't
        // reached. The R3 properties pass on their current value when subscribed to, so both flags
        // start as true and the present phase gets its music at the first end of frame.
        Streams.AddRange(
            _disposable,
            userInfo.IsMusicOn.Subscribe(_ => _switchesChanged = true),
            userInfo.IsSoundOn.Subscribe(_ => _switchesChanged = true),
            appContext.AppPhase.Subscribe(_ => _phaseChanged = true),
            stage.Loop.Every(FramePhase.EndOfFrame, ApplyChanges),
            Streams.Subscribe<Chain?, object?>(SoundEvent.ExecuteChain, soundSystem.Execute),
            Streams.Subscribe<SoundAction?, object?>(SoundEvent.ExecuteAction, soundSystem.Execute),
            Streams.Subscribe<Container?, object?>(SoundEvent.PlayContainer, soundSystem.Play),
            Streams.Subscribe<Chain?, object?>(SoundEvent.StopChain, soundSystem.Stop),
            Streams.Subscribe<Container?, object?>(SoundEvent.StopContainer, soundSystem.Stop),
            Streams.Subscribe<object?>(SoundEvent.Stop, soundSystem.Stop),
            Streams.Subscribe(SoundEvent.StopMusics, () => soundSystem.StopSounds(music: true, immediately: false)),
            Streams.Subscribe(SoundEvent.StopSounds, () => soundSystem.StopSounds(music: false, immediately: false)),
            Streams.Subscribe<bool>(SoundEvent.PauseAllSounds, soundSystem.PauseAllSounds),
            Streams.Subscribe<bool>(SoundEvent.PauseCurrentSounds, soundSystem.PauseCurrentSounds),
            Streams.Subscribe<Chain?>(SoundEvent.BackgroundTo, chain => soundSystem.BackgroundTo(chain)),
            Streams.Subscribe(SoundEvent.BackgroundToPrevious, () => soundSystem.BackgroundToPrevious()),
            Streams.Subscribe<Chain?>(SoundEvent.BackgroundResetTo, soundSystem.BackgroundResetTo),
            Streams.Subscribe(SoundEvent.BackgroundReset, soundSystem.BackgroundReset),
            Streams.Subscribe<Action<string>>(UiEvent.PrintSoundStatuses, TellSounds));
    }

    public void Dispose()
    {
        // This is a plain event, so `_disposable` doesn't cover it.
        stage.Audio.OutputChanged -= OnSettingsChanged;
        soundSystem.StopAll(immediately: true);
        soundSystem.Dispose();
        _disposable.Dispose();
    }

    private void TellSounds(Action<string> answer)
    {
        foreach (var sound in soundSystem.Current)
        {
            answer(sound.ClipName);
        }
    }

    /// <summary>Called at the end of each frame, so that several changes in a frame are applied only once.</summary>
    private void ApplyChanges()
    {
        if (_switchesChanged)
        {
            // Cleared before the call, so that a change made during it is kept for the next frame.
            _switchesChanged = false;
            OnSettingsChanged();
        }

        if (_phaseChanged)
        {
            _phaseChanged = false;
            // Reads the latest phase. If it goes from Loading to Base within one frame, only the
            // music for Base is requested.
            OnAppPhaseChanged(appContext.AppPhase.Value);
        }
    }

    /// <summary>
    /// Without a mixer this does nothing, not even stop sounds.
    /// </summary>
    private void OnSettingsChanged()
    {
        if (soundSettings.Mixer is not { } mixer)
        {
            return;
        }

        if (!userInfo.IsSoundOn.CurrentValue)
        {
            // Only effects are stopped. Music that is switched off keeps running at the volume for
            // 0, and so does everything under a mute override, so it can be heard again later
            // without a restart.
            soundSystem.StopSounds(music: false, immediately: true);
        }

        var isMuted = _muteSoundsFlags.IsSet;
        mixer.SetFloat("MusicVolume", Decibel(userInfo.IsMusicOn.CurrentValue && !isMuted));
        mixer.SetFloat("SfxVolume", Decibel(userInfo.IsSoundOn.CurrentValue && !isMuted));

        static float Decibel(bool isOn) => SoundUtility.VolumeToDecibel(isOn ? 1f : 0f);
    }

    private void OnAppPhaseChanged(AppPhase phase)
    {
        switch (phase)
        {
            case AppPhase.Loading:
                soundSystem.BackgroundResetTo(soundSettings.LoadingMusic?.Asset);
                break;
            case AppPhase.Battle:
                soundSystem.BackgroundResetTo(soundSettings.BattleMusic?.Asset);
                break;
            // If the guard fails, no case matches and the background music stays as it is, as for
            // phases not listed here.
            case AppPhase.Base when !IsTutorialFightNext():
                soundSystem.BackgroundResetTo(soundSettings.BaseMusic?.Asset);
                break;
        }
    }

    /// <summary>
    /// Whether the current phase of the tutorial is a battle that starts by itself after the login. During this phase,
    /// the home screen doesn't change the music.
    /// </summary>
    private bool IsTutorialFightNext() =>
        tutorialManager.TryGetTutorialPhase(out var phase) && phase is { PhaseType: PhaseType.Fight, WaitFightClick: false };
}
