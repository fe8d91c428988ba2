namespace Kesh.Client.Meta.Features.Quests;

/// <summary>A video that the player wants to watch for a quest, either to make progress or to replace it.</summary>
public sealed record QuestRerollContext(string Placement, int QuestId);
