using Kesh.Client.Foundation.Pools;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Sounds;

/// <summary>Plays sounds. The objects that play them are reused and outlive every scene.</summary>
public sealed class SoundSystem : SoundSystemBase
{
    private const int Reserved = 10;

    /// <summary>How fast the music gets quieter for another sound, in decibels per second.</summary>
    private const float DuckSpeed = 160f;

    /// <summary>How fast the music gets louder again afterwards, in decibels per second.</summary>
    private const float ReturnSpeed = 25f;

    private readonly Stage _stage;
    private readonly Template _prototype;
    private readonly SharedPool _soundPool;
    private readonly IDisposable _frames;

    public SoundSystem(Stage stage, SceneManager scenes)
    {
        _stage = stage;
        _prototype = new Template("Sound", node => node.Add(new Sound()).Init(stage.Audio.CreateVoice()));
        _soundPool = new Node("Sounds", scenes.Lasting).Add(new SharedPool());
        _soundPool.Reserve(_prototype, Reserved);
        _frames = stage.Loop.Every(FramePhase.Routines, Update);
    }

    /// <summary>Number of sound objects, whether they are playing or free.</summary>
    public int Count => _soundPool.Count(_prototype, all: true);

    protected override double Now => _stage.Loop.Clock.RealTime;

    public override void Dispose()
    {
        _frames.Dispose();
        _stage.Audio.Mixer.Music.Lowered = 0f;
        if (!_soundPool.IsDestroyed)
        {
            _soundPool.Node.Destroy();
        }
    }

    private void Update()
    {
        KeepStep();

        // Don't lower the music for sound effects that the player has turned off.
        var (music, effects) = (_stage.Audio.Mixer.Music, _stage.Audio.Mixer.Effects);
        var (duck, passed) = (effects.IsSilent ? 0f : GetDuck(), _stage.Loop.Clock.RealDelta);
        music.Lowered = duck < music.Lowered
            ? Math.Max(duck, music.Lowered - (DuckSpeed * passed))
            : Math.Min(duck, music.Lowered + (ReturnSpeed * passed));
    }

    protected override Sound CreateSound() => _soundPool.Get<Sound>(_prototype);

    protected override void DestroySound(Sound sound) => sound.Node.ActiveSelf = false;
}
