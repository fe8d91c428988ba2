namespace Kesh.Content.Economy;

/// <summary>Whom something is for. All restrictions must pass.</summary>
public sealed partial class Restrictions : ContentEntity
{
    [Inline] public List<RestrictionType> Data;
}
