/*
 * Carries a player's state from one process to another as a line of text, so Read must accept what
 * ToString writes.
 */
namespace Kesh.Client.Tests.Game.Online;

/// <summary>What a player's game reports whenever it comes home.</summary>
public sealed record PlayerAtHome(int Uid, int Rating, int Gold, int Fights, int Wins)
{
    public const string Begin = "home";

    /// <summary>
    /// Drops the first word, so "home 7 900 50 3 2" gives Uid 7 and Wins 2.
    /// </summary>
    public static PlayerAtHome Read(string line) => line.Split(' ')[1..].Select(int.Parse).ToArray() switch
    {
        [var uid, var rating, var gold, var fights, var wins] => new PlayerAtHome(uid, rating, gold, fights, wins),
        _ => throw new FormatException(line),
    };

    public override string ToString() => $"{Begin} {Uid} {Rating} {Gold} {Fights} {Wins}";
}
