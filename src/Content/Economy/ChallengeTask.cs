namespace Kesh.Content.Economy;

[DictionaryTemplate(36, "challengeTask", "ChallengeTasks", "Испытания: задания"), Titled]
public sealed partial class ChallengeTask : ContentEntity;
