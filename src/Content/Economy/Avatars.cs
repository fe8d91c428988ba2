namespace Kesh.Content.Economy;

/// <summary>The picture of a player's profile.</summary>
[DictionaryTemplate(45, "avatars", "Avatars", "Аватары"), Titled, Localized]
public sealed partial class Avatars : ContentEntity, IAvatarPart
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
