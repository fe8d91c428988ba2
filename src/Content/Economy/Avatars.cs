namespace Kesh.Content.Economy;

[DictionaryTemplate(45, "avatars", "Avatars", "Аватары"), Titled]
public sealed partial class Avatars : ContentEntity
{
    public int Ord;
    public bool IsBase;
}
