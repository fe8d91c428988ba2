namespace Kesh.Content.Economy;

/// <summary>Decides which players something is for. They must meet all restrictions.</summary>
public sealed partial class Restrictions : ContentEntity
{
    [Inline] public List<RestrictionType> Data;
}
