using Kesh.Client.Foundation.Assets;

namespace Kesh.Client.Platform.Sounds;

/// <summary>The sounds that the program itself needs.</summary>
public sealed class SoundSettings
{
    /// <summary>Of buttons and toggles that have none of their own.</summary>
    public AssetLink<SoundActionChainConfig>? ClickSound { get; init; }
}
