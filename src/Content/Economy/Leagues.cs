namespace Kesh.Content.Economy;

[DictionaryTemplate(7, "leagues", "Leagues", "Лиги"), Titled]
public sealed partial class Leagues : ContentEntity
{
    public int Rating;
    public int Ord;
    public partial RefList<Cards> Cards { get; }
}
