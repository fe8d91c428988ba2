using Kesh.Client.Foundation.Assets;
using Kesh.Client.Platform.Sounds;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using R3;

namespace Kesh.Client.Ui.Feedback;

/// <summary>An authored click sound for the controls of a role.</summary>
public sealed record ButtonSoundReference<TRole>(TRole Role, AssetLink<SoundActionChainConfig> ClickSound);

/// <summary>Plays a sound when a control of the view on its node is used: the role's own or the common click.</summary>
public abstract class ClickSounds<TRole>(SoundSettings? settings) : Component
    where TRole : struct, Enum
{
    private readonly Dictionary<TRole, SoundActionChainConfig> _soundOverrides = [];
    private CompositeDisposable? _disposable;

    public List<ButtonSoundReference<TRole>> SoundOverrides { get; } = [];

    protected SoundActionChainConfig? DefaultSound => settings?.ClickSound?.Asset;

    /// <summary>Until the component is disabled; none gives the role its own sound back.</summary>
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

    public virtual void PlayClickSound(TRole role) => Play(GetSoundOverride(role));

    protected static void Play(SoundActionChainConfig? chain, object scope)
    {
        if (chain != null)
        {
            Streams.Raise(SoundEvent.ExecuteChain, chain, scope);
        }
    }

    protected void Play(SoundActionChainConfig? chain) => Play(chain, this);

    /// <summary>The sound of now, or else the authored one, which may fail to load.</summary>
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

    protected abstract void Listen(ReferenceView view, ICollection<IDisposable> subscriptions);

    protected override void OnEnable()
    {
        foreach (var entry in SoundOverrides)
        {
            _ = entry.ClickSound.Asset;
        }

        _disposable = [];
        if (Node.Get<ReferenceView>() is { } view)
        {
            Listen(view, _disposable);
        }
    }

    protected override void OnDisable()
    {
        _soundOverrides.Clear();
        _disposable?.Dispose();
    }
}
