/*
 * Holds the expanded sections in memory, read from one setting at construction.
 * ToggleExpandedState changes the list and saves it at once, while IsExpanded only looks into the
 * list.
 */
using Kesh.Runtime;

namespace Kesh.Client.DevTools.Terminal;

/// <summary>Remembers which sections of the in-game console are open, even after a restart.</summary>
public sealed class ConsoleSectionsController(PersistentSettings settings)
{
    private const string ExpandedKey = "ConsoleSectionsExpanded";

    private readonly List<string> _expandedSections = [.. settings.GetString(ExpandedKey).Split(',')];

    public bool IsExpanded(ConsoleBlock block) => _expandedSections.Contains(block.ToString());

    public void ToggleExpandedState(ConsoleBlock block)
    {
        // Remove returns false if the block wasn't listed, so a collapsed section is added.
        if (!_expandedSections.Remove(block.ToString()))
        {
            _expandedSections.Add(block.ToString());
        }

        settings.SetString(ExpandedKey, string.Join(',', _expandedSections));
        settings.Save();
    }
}
