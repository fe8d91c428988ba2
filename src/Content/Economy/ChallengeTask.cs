namespace Kesh.Content.Economy;

/// <summary>What is to be done in a challenge; how often, its stage says.</summary>
[DictionaryTemplate(36, "challengeTask", "ChallengeTasks", "Испытания: задания"), Titled, Localized]
public sealed partial class ChallengeTask : ContentEntity
{
    [Asset(AssetKind.Picture), Required] public string Icon;

    /// <summary>Once is enough, whatever the stage says.</summary>
    public bool IsTrigger;
    public bool DontShowInFightResult;
    [Required] public TargetQuests Target;
}
