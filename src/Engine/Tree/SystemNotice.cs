namespace Kesh.Engine.Tree;

/// <summary>A message for a player whose window is minimised.</summary>
/// <param name="Picture">
/// Name of a drawing in the <see cref="Stage.Art"/> library. The message has no picture if there is no such drawing.
/// </param>
public sealed record SystemNotice(string Title, string Text, string Picture);
