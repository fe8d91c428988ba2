namespace Kesh.Content.Economy;

[DictionaryTemplate(11, "skills", "Skills", "Характеристики"), Titled]
public sealed partial class Skill : ContentEntity
{
    [Raw] public string Code;
}
