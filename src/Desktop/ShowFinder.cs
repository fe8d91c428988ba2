using Kesh.Engine.Tree;

namespace Kesh.Desktop;

/// <summary>
/// Finds something other than the game that the window can show. The command line names it with two words, such as
/// "scene controls". Returns a function that fills the window, or null if there is no such thing.
/// </summary>
/// <param name="problem">Error message if only the second word is wrong; otherwise null.</param>
internal delegate Action<Stage>? ShowFinder(string kind, string name, out string? problem);
