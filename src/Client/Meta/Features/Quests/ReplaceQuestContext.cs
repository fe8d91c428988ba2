namespace Kesh.Client.Meta.Features.Quests;

/// <summary>The quest that the popup offers to swap.</summary>
public sealed record ReplaceQuestContext(int QuestId);
