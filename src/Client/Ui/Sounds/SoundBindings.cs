using Kesh.Client.Foundation.Container;
using Kesh.Client.User;
using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Sounds;

/// <summary>Adds the objects that play a sound when a sound event is raised.</summary>
public static class SoundBindings
{
    /// <remarks>
    /// The added objects need an <see cref="ISoundSwitches"/>, the app context, the tutorial, the stage and its scenes.
    /// Other code must provide these.
    /// </remarks>
    public static void AddSounds(this Bindings bindings, Stage stage, GameAssets assets)
    {
        var sounds = new SoundAssets(stage.Audio);
        sounds.AddTo(assets);
        foreach (var folder in (ReadOnlySpan<string>)["ui", "voices", "battle"])
        {
            sounds.Prepare(folder);
        }

        bindings.Instance(SoundAssets.ReadSettings(stage.Audio.Mixer));
        bindings.Single<SoundController>();
        bindings.Single<SoundSystem>();
    }
}
