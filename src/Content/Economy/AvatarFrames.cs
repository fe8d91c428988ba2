namespace Kesh.Content.Economy;

/// <summary>The frame around the picture in a player's profile.</summary>
[DictionaryTemplate(46, "avatarFrames", "AvatarFrames", "Аватары: рамки"), Titled, Localized]
public sealed partial class AvatarFrames : ContentEntity, IAvatarPart
{
    [Localized] public string Description;
    public int Ord;

    /// <summary>
    /// Whether every player owns the frame. The default is the one of these frames with the lowest <see cref="Ord"/>.
    /// </summary>
    public bool IsBase;
    [Asset(AssetKind.Picture), Required] public string Path;

    /// <summary>Time for which a player keeps the frame; zero if they keep it for ever.</summary>
    [AtLeast(0)] public TimeSpan Duration;

    int IAvatarPart.Id => Id;

    string IAvatarPart.Title => Title;

    string IAvatarPart.Description => Description;

    int IAvatarPart.Ord => Ord;

    bool IAvatarPart.IsBase => IsBase;

    string IAvatarPart.Path => Path;

    TimeSpan IAvatarPart.Duration => Duration;
}
