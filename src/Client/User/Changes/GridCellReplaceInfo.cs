using Kesh.Content;

namespace Kesh.Client.User.Changes;

/// <summary>The wish to put another card or emoji into a place of the deck.</summary>
/// <param name="Find">What lies there now.</param>
/// <param name="Replace">What comes in its place.</param>
public readonly record struct GridCellReplaceInfo(IGridCell Find, IGridCell Replace);
