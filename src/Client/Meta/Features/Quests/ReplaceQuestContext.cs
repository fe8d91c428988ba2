namespace Kesh.Client.Meta.Features.Quests;

/// <summary>The quest that the player can replace in <see cref="PopupReplaceQuest"/>.</summary>
public sealed record ReplaceQuestContext(int QuestId);
