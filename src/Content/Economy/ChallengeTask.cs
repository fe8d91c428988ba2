namespace Kesh.Content.Economy;

/// <summary>What a player has to do in a challenge. The challenge's stage says how often.</summary>
[DictionaryTemplate(36, "challengeTask", "ChallengeTasks", "Испытания: задания"), Titled, Localized]
public sealed partial class ChallengeTask : ContentEntity
{
    [Asset(AssetKind.Picture), Required] public string Icon;

    /// <summary>Whether the player has to do this only once, even if the stage gives a higher number.</summary>
    public bool IsTrigger;
    public bool DontShowInFightResult;
    [Required] public TargetQuests Target;
}
