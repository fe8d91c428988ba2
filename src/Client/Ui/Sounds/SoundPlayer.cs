using Kesh.Client.Foundation.Assets;
using Kesh.Client.Ui.Markup;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Engine.Clips;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Sounds;

/// <summary>Plays sounds for an animated object: one when it appears, and others when its clips raise events.</summary>
/// <remarks>
/// The name of an event is the name of one of this class's methods. For example, the event "PlayEvent" with the value 0
/// plays the first of <see cref="Actions"/>.
/// </remarks>
public sealed class SoundPlayer : Component, IClipListener
{
    /// <summary>Whether the object's sounds continue when it disappears.</summary>
    [Authored]
    public bool Unstoppable { get; set; }

    [Authored]
    public IReadOnlyList<AssetLink<SoundActionChainConfig>> Actions { get; set; } = [];

    /// <summary>Sound that starts when the object appears.</summary>
    [Authored]
    public AssetLink<SoundActionChainConfig>? Idle { get; set; }

    public void PlayEvent(int index)
    {
        if (index >= 0 && index < Actions.Count && !AbstractAssetLink.IsNullOrEmpty(Actions[index]))
        {
            Raise(Actions[index].Asset, Node);
        }
        else
        {
            Log.Error($"Wrong index={index} from PlayEvent animation event in {Node}");
        }
    }

    public void PlayCustomEventByPath(string? path) => Play(path, Node);

    /// <summary>Plays a sound that continues when the object disappears.</summary>
    public void PlayUnstoppableCustomEventByPath(string? path) => Play(path, null);

    void IClipListener.OnClipEvent(string name, string parameter)
    {
        switch (name)
        {
            case nameof(PlayEvent):
                PlayEvent(int.TryParse(parameter, out var index) ? index : -1);
                break;
            case nameof(PlayCustomEventByPath):
                PlayCustomEventByPath(parameter);
                break;
            case nameof(PlayUnstoppableCustomEventByPath):
                PlayUnstoppableCustomEventByPath(parameter);
                break;
        }
    }

    protected override void OnEnable()
    {
        if (Idle?.Asset is { } idle)
        {
            Raise(idle, Node);
        }
    }

    protected override void OnDisable()
    {
        if (!Unstoppable)
        {
            Streams.Raise(SoundEvent.Stop, (object?)Node);
        }
    }

    private static void Play(string? path, Node? scope)
    {
        if (path.IsEmpty())
        {
            return;
        }

        if (ResourceManagerExt.Source.Load<SoundActionChainConfig>(path) is { } chain)
        {
            Raise(chain, scope);
        }
        else
        {
            Log.Error($"[SoundPlayer] Can't play sound event with path={path}");
        }
    }

    private static void Raise(SoundActionChainConfig? chain, Node? scope) =>
        Streams.Raise(SoundEvent.ExecuteChain, chain, (object?)scope);
}
