namespace Kesh.Client.Battle.View;

/// <content>Units that are below the ground for a while.</content>
public sealed partial class UnitView
{
    /// <summary>Time in which the unit's effects appear again when it comes up, in seconds.</summary>
    private const float DigSeconds = 0.1f;

    /// <summary>Whether the unit is below the ground. Then its figure, ring and effects are invisible.</summary>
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
                PlayFxFade(value ? 0f : 1f, DigSeconds);
                if (value)
                {
                    // Wings and other effects don't stay in the air without the figure.
                    _fxFadeValue = 0f;
                    PlaceAllFx();
                }
            }
        }
    }
}
