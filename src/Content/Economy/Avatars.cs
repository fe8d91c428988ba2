namespace Kesh.Content.Economy;

/// <summary>The picture in a player's profile.</summary>
[DictionaryTemplate(45, "avatars", "Avatars", "Аватары"), Titled, Localized]
public sealed partial class Avatars : ContentEntity, IAvatarPart
{
    [Localized] public string Description;
    public int Ord;

    /// <summary>
    /// Whether every player owns the picture. The default is the one of these pictures with the lowest
    /// <see cref="Ord"/>.
    /// </summary>
    public bool IsBase;
    [Asset(AssetKind.Picture), Required] public string Path;

    /// <summary>Time for which a player keeps the picture; zero if they keep it for ever.</summary>
    [AtLeast(0)] public TimeSpan Duration;

    int IAvatarPart.Id => Id;

    string IAvatarPart.Title => Title;

    string IAvatarPart.Description => Description;

    int IAvatarPart.Ord => Ord;

    bool IAvatarPart.IsBase => IsBase;

    string IAvatarPart.Path => Path;

    TimeSpan IAvatarPart.Duration => Duration;
}
