namespace Kesh.Client.Meta.Features.Leaders;

/// <summary>Context that makes <see cref="LeadersWindow"/> show the previous season.</summary>
public sealed class PreviousSeason;
