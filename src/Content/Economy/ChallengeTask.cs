namespace Kesh.Content.Economy;

/// <summary>What a player has to do in a challenge. The challenge's stage says how often or how much.</summary>
[DictionaryTemplate(36, "challengeTask", "ChallengeTasks", "Испытания: задания"), Titled, Localized]
public sealed partial class ChallengeTask : ContentEntity
{
    [Asset(AssetKind.Picture), Required] public string Icon;

    /// <summary>
    /// Whether the task is finished as soon as the player reaches the <see cref="Target"/>, whatever number the
    /// challenge's stage gives.
    /// </summary>
    public bool IsTrigger;
    public bool DontShowInFightResult;
    [Required] public TargetQuests Target;
}
