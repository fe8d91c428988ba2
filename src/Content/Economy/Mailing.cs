namespace Kesh.Content.Economy;

/// <summary>A letter to many players, or a template for letters to single players.</summary>
[DictionaryTemplate(28, "mailing", "Mailings", "Почта"), Titled, Localized]
public sealed partial class Mailing : ContentEntity
{
    [Localized, Required] public string Text;
    [Required] public TypeE Type;
    [Key("date_start")] public DateTime DateStart;
    [Key("date_end")] public DateTime DateEnd;

    /// <summary>Maximum time for which a player keeps the letter after its delivery.</summary>
    [AtLeast(1)] public TimeSpan Ttl;
    public List<Bonus> BonusLog;
    public Restrictions Conditions;

    public enum TypeE
    {
        news = 0,
        template = 1,
        None = int.MaxValue,
    }
}
