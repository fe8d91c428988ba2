namespace Kesh.Client.Battle.Match.Players;

/// <summary>A participant's opponents in a few words.</summary>
public sealed record OpponentInfo(string Nick, int FightsCount, int WinsCount);
