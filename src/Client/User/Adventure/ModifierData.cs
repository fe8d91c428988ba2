using Kesh.Content.Adventure;

namespace Kesh.Client.User.Adventure;

/// <summary>A rule that the run plays with.</summary>
public sealed class ModifierData(AdventureModifiers modifier, int rank)
{
    public AdventureModifiers Modifier { get; } = modifier;

    public int Rank { get; set; } = rank;

    public string GetDescription() => Modifier.GetDescription(Rank);
}
