namespace Kesh.Client.Meta.Features.Leaders;

/// <summary>Opens the list of the best as the last season left it.</summary>
public sealed class PreviousSeason;
