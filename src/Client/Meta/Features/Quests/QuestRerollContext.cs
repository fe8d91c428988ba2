namespace Kesh.Client.Meta.Features.Quests;

/// <summary>The wish to watch a video for a quest: to bring it on, or to swap it for another.</summary>
public sealed record QuestRerollContext(string Placement, int QuestId);
