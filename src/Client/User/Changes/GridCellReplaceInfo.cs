using Kesh.Content;

namespace Kesh.Client.User.Changes;

/// <summary>A request to replace a card or emoji in the deck.</summary>
/// <param name="Find">The card or emoji that is in the deck now.</param>
/// <param name="Replace">The card or emoji that takes its place.</param>
public readonly record struct GridCellReplaceInfo(IGridCell Find, IGridCell Replace);
