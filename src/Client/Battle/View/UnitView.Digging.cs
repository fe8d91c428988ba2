namespace Kesh.Client.Battle.View;

/// <content>Units that are below the ground for a while.</content>
public sealed partial class UnitView
{
    /// <summary>Whether the unit is below the ground, so that its figure and its ring are invisible.</summary>
    public bool IsDigging
    {
        get;
        set
        {
            if (field != value)
            {
                field = value;
                Body.ActiveSelf = !value;
                Ring.Node.ActiveSelf = !value && State == Presence.Standing;
            }
        }
    }
}
