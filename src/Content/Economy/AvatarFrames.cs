namespace Kesh.Content.Economy;

[DictionaryTemplate(46, "avatarFrames", "AvatarFrames", "Аватары: рамки"), Titled]
public sealed partial class AvatarFrames : ContentEntity
{
    public int Ord;
    public bool IsBase;
}
