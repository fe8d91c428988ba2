using Kesh.Client.Foundation.Assets;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Feedback;

/// <summary>The click sound of all controls with the same role, as set in the view's file.</summary>
public sealed record ButtonSoundReference<TRole>(TRole Role, AssetLink<SoundActionChainConfig> ClickSound);

/// <summary>
/// Plays a click sound when the player uses a control of the view on this node. Each role can have a sound of its own;
/// controls whose role has no sound use the common one.
/// </summary>
public abstract class ClickSounds<TRole>(SoundSettings? settings) : Component
    where TRole : struct, Enum
{
    private readonly Dictionary<TRole, SoundActionChainConfig> _soundOverrides = [];
    private bool _isListening;

    public List<ButtonSoundReference<TRole>> SoundOverrides { get; } = [];

    protected SoundActionChainConfig? DefaultSound => settings?.ClickSound?.Asset;

    /// <summary>
    /// Sets another sound for a role until the component is disabled. Null restores the role's own sound.
    /// </summary>
    public void OverrideSound(TRole role, SoundActionChainConfig? chain)
    {
        if (chain == null)
        {
            _soundOverrides.Remove(role);
        }
        else
        {
            _soundOverrides[role] = chain;
        }
    }

    public virtual SoundActionChainConfig? GetSoundOverride(TRole role) => FindSound(role, out _);

    public virtual void PlayClickSound(TRole role)
    {
        if (IsRunning)
        {
            Play(GetSoundOverride(role));
        }
    }

    protected void Play(SoundActionChainConfig? chain)
    {
        if (chain != null)
        {
            Streams.Raise(SoundEvent.ExecuteChain, chain, (object)this);
        }
    }

    /// <summary>
    /// Finds the role's sound. A sound that code has set takes precedence over the one from the view's file. Returns
    /// null if there is neither or if the sound can't be loaded.
    /// </summary>
    protected SoundActionChainConfig? FindSound(TRole role, out bool isAuthored)
    {
        isAuthored = false;
        if (_soundOverrides.TryGetValue(role, out var chain))
        {
            return chain;
        }

        foreach (var entry in SoundOverrides)
        {
            if (EqualityComparer<TRole>.Default.Equals(entry.Role, role))
            {
                isAuthored = true;
                return entry.ClickSound.Asset;
            }
        }

        return null;
    }

    /// <summary>
    /// Subscribes to the view's controls, so that they play their sounds. Called only once for each view.
    /// </summary>
    protected abstract void Listen(ReferenceView view);

    protected override void OnEnable()
    {
        foreach (var entry in SoundOverrides)
        {
            _ = entry.ClickSound.Asset;
        }

        // Subscribe only once, because this method runs again whenever a list reuses the view for another row.
        if (!_isListening && Node.Get<ReferenceView>() is { } view)
        {
            _isListening = true;
            Listen(view);
        }
    }

    protected override void OnDisable() => _soundOverrides.Clear();
}
