namespace Kesh.Content.Economy;

[SettingsTemplate(55, "offersSettings")]
public sealed partial class OffersSettings : ContentEntity
{
    /// <summary>When the daily offers come anew, from midnight.</summary>
    [AtLeast(0), AtMost(1439)] public TimeSpan ResetMinutes;

    /// <summary>Seconds until the same offer may open its window by itself again.</summary>
    [AtLeast(0)] public int DisplayCooldown;

    /// <summary>Seconds between two animations that ask for attention.</summary>
    public int WidgetAnimationCooldown;

    /// <summary>While it lies ahead, the daily offers come anew at this time.</summary>
    public DateTime DailyOffersResetAfterTime;
    public TimeSpan ResetAdCooldown;
    public List<StructSlot> Slots;
    public Dictionary<int, int> OffersGroupCooldown;

    public sealed partial class StructSlot : ContentEntity
    {
        [AtLeast(1)] public int Num;
        public List<StructOffers> Offers;

        public sealed partial class StructOffers : ContentEntity
        {
            [Required] public partial Offers? OfferId { get; }
        }
    }
}
