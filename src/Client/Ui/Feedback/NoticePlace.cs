using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Feedback;

/// <summary>
/// Marks an element at whose upper edge notices appear while it is visible. Otherwise they would appear in the middle
/// of the window, where they could cover something important.
/// </summary>
public sealed class NoticePlace : Component;
