using Kesh.Content.Adventure;

namespace Kesh.Client.User.Adventure;

/// <summary>A modifier for the player's adventure run, which changes the rules of its battles.</summary>
public sealed class ModifierData(AdventureModifiers modifier, int rank)
{
    public AdventureModifiers Modifier { get; } = modifier;

    public int Rank { get; set; } = rank;

    public string GetDescription() => Modifier.GetDescription(Rank);
}
