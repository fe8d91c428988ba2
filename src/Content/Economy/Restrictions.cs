namespace Kesh.Content.Economy;

/// <summary>
/// Restrictions that decide which players get something, such as an offer. A player must meet all of them.
/// </summary>
public sealed partial class Restrictions : ContentEntity
{
    [Inline] public List<RestrictionType> Data;
}
