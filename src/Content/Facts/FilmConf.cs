using System.Text.Json;

namespace Kesh.Content.Facts;

/// <summary>
/// What a card can do, as a short fight which the card's window fights again and again: a file of assets/films.
/// </summary>
public sealed class FilmConf
{
    /// <summary>The fight is always the same one.</summary>
    public int Seed { get; set; }

    /// <summary>Seconds of the fight that have passed when it begins to be seen,</summary>
    public float From { get; set; }

    /// <summary>and when it begins anew.</summary>
    public float To { get; set; }

    /// <summary>Rows of the opponent's half that are seen, where his squad alone would show fewer.</summary>
    public int EnemyRows { get; set; }

    /// <summary>Both squads. Cells count from the front of each half, and from the left as one sees them.</summary>
    public TutorialRoundConf Round { get; set; } = new();

    /// <exception cref="JsonException">The text is no film.</exception>
    public static FilmConf Read(string json) =>
        JsonSerializer.Deserialize<FilmConf>(json, DB.Options) ?? throw new JsonException("There is no film in it");
}
