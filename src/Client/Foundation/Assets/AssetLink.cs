using Kesh.Core.Text;

namespace Kesh.Client.Foundation.Assets;

/// <summary>Base class of links to assets. The path may be empty.</summary>
public abstract class AbstractAssetLink
{
    public string Path { get; protected init; } = "";

    public static bool IsNullOrEmpty(AbstractAssetLink? link) => link is null || link.Path.IsEmpty();
}

/// <summary>A link to an asset, which is loaded on first use. A link whose asset doesn't exist equals null.</summary>
public sealed class AssetLink<T> : AbstractAssetLink, IEquatable<AssetLink<T>>
    where T : class
{
    public AssetLink()
    {
    }

    public AssetLink(string path) => Path = path;

    public AssetLink(T asset) => DirtyAsset = asset;

    /// <summary>The asset; null if it isn't found. In that case the next access tries again.</summary>
    public T? Asset
    {
        get
        {
            if (DirtyAsset == null || Scene.Flag.IsDestroyed(DirtyAsset))
            {
                DirtyAsset = Path.IsEmpty() ? null : ResourceManagerExt.Source.Load<T>(Path);
            }

            return DirtyAsset;
        }
    }

    /// <summary>The asset if the link already has it; otherwise null.</summary>
    public T? DirtyAsset { get; private set; }

    public static implicit operator T?(AssetLink<T>? link) => link?.Asset;

    public static bool operator ==(AssetLink<T>? a, AssetLink<T>? b)
    {
        if (ReferenceEquals(a, b))
        {
            return true;
        }

        if (a is null || b is null)
        {
            return (a ?? b)!.Asset == null;
        }

        return IsNullOrEmpty(a) || IsNullOrEmpty(b) ? ReferenceEquals(a.Asset, b.Asset) : a.Path == b.Path;
    }

    public static bool operator !=(AssetLink<T>? a, AssetLink<T>? b) => !(a == b);

    public void Clear() => DirtyAsset = null;

    public bool Equals(AssetLink<T>? other) => this == other;

    public override bool Equals(object? obj) => obj switch
    {
        AssetLink<T> link => link != null && this == link,
        T asset => ReferenceEquals(Asset, asset),
        _ => false,
    };

    public override int GetHashCode() =>
        Path.IsEmpty() ? System.Runtime.CompilerServices.RuntimeHelpers.GetHashCode(this) : Path.GetHashCode();

    public override string ToString() => Path;
}

public static class AssetLinkUtility
{
    public static List<T?> ToObjectList<T>(this IEnumerable<AssetLink<T>>? links)
        where T : class => [.. (links ?? []).Select(link => link.Asset)];
}
