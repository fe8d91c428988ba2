using Kesh.Client.Foundation.Pools;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Sounds;

/// <summary>Plays on sound objects that outlive every scene and are used again and again.</summary>
public sealed class SoundSystem : SoundSystemBase
{
    private const int Reserved = 10;

    private readonly Stage _stage;
    private readonly Template _prototype;
    private readonly SharedPool _soundPool;

    public SoundSystem(Stage stage, SceneManager scenes)
    {
        _stage = stage;
        _prototype = new Template("Sound", node => node.Add(new Sound()).Init(stage.Audio.CreateVoice()));
        _soundPool = new Node("Sounds", scenes.Lasting).Add(new SharedPool());
        _soundPool.Reserve(_prototype, Reserved);
    }

    /// <summary>Sound objects, playing or free.</summary>
    public int Count => _soundPool.Count(_prototype, all: true);

    protected override double Now => _stage.Loop.Clock.RealTime;

    public override void Dispose()
    {
        if (!_soundPool.IsDestroyed)
        {
            _soundPool.Node.Destroy();
        }
    }

    protected override Sound CreateSound() => _soundPool.Get<Sound>(_prototype);

    protected override void DestroySound(Sound sound) => sound.Node.ActiveSelf = false;
}
