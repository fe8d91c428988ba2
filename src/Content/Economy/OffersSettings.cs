namespace Kesh.Content.Economy;

[SettingsTemplate(55, "offersSettings")]
public sealed partial class OffersSettings : ContentEntity
{
    /// <summary>Time after midnight at which the daily offers are replaced.</summary>
    [AtLeast(0), AtMost(1439)] public TimeSpan ResetMinutes;

    /// <summary>
    /// Minimum time between two visits to the home screen that open the same offer's window, in seconds.
    /// </summary>
    [AtLeast(0)] public int DisplayCooldown;

    /// <summary>Time between two animations that draw attention to an offer, in seconds.</summary>
    public int WidgetAnimationCooldown;

    /// <summary>
    /// Time that the game shows for the next replacement of the daily offers. It has no effect once it has passed.
    /// </summary>
    public DateTime DailyOffersResetAfterTime;

    /// <summary>Time between two videos for which a player gets other daily offers, in seconds.</summary>
    [AtLeast(0)] public TimeSpan ResetAdCooldown;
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
