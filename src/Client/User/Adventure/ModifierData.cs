using Kesh.Content.Adventure;

namespace Kesh.Client.User.Adventure;

/// <summary>
/// A modifier for the player's adventure run, at a certain rank. Its talents are cast in the fights of the run.
/// </summary>
public sealed class ModifierData(AdventureModifiers modifier, int rank)
{
    public AdventureModifiers Modifier { get; } = modifier;

    public int Rank { get; set; } = rank;

    public string Icon => Modifier.GetIcon(Rank);

    public string GetDescription() => Modifier.GetDescription(Rank);
}
