namespace Kesh.Client.Battle.Match.Players;

/// <summary>Summary of a participant's opponents.</summary>
public sealed record OpponentInfo(string Nick, int FightsCount, int WinsCount);
