namespace Kesh.Content.Economy;

/// <summary>The frame around the picture of a player's profile.</summary>
[DictionaryTemplate(46, "avatarFrames", "AvatarFrames", "Аватары: рамки"), Titled, Localized]
public sealed partial class AvatarFrames : ContentEntity, IAvatarPart
{
    [Localized] public string Description;
    public int Ord;

    /// <summary>Everybody has it. The first one is the default.</summary>
    public bool IsBase;
    [Asset(AssetKind.Picture), Required] public string Path;

    /// <summary>How long a player keeps it; zero is for ever.</summary>
    public TimeSpan Duration;

    int IAvatarPart.Id => Id;

    string IAvatarPart.Title => Title;

    string IAvatarPart.Description => Description;

    int IAvatarPart.Ord => Ord;

    bool IAvatarPart.IsBase => IsBase;

    string IAvatarPart.Path => Path;

    TimeSpan IAvatarPart.Duration => Duration;
}
