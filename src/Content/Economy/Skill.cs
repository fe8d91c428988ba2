namespace Kesh.Content.Economy;

/// <summary>A number that the server keeps for each player.</summary>
[DictionaryTemplate(11, "skills", "Skills", "Характеристики"), Titled]
public sealed partial class Skill : ContentEntity
{
    [Required] public string Code;
}
