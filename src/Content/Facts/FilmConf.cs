using System.Text.Json;

namespace Kesh.Content.Facts;

/// <summary>
/// A film: a short fight that shows what a card can do. The card's window plays it again and again. Each film is a file
/// in assets/films.
/// </summary>
public sealed class FilmConf
{
    /// <summary>Seed for the random numbers, so that the fight is always the same.</summary>
    public int Seed { get; set; }

    /// <summary>Moment of the fight at which the film starts, in seconds.</summary>
    public float From { get; set; }

    /// <summary>Moment of the fight at which the film ends and starts again, in seconds.</summary>
    public float To { get; set; }

    /// <summary>Minimum number of rows of the opponent's half that are visible.</summary>
    public int EnemyRows { get; set; }

    /// <summary>Minimum number of rows of the player's half that are visible.</summary>
    public int OwnRows { get; set; }

    /// <summary>
    /// The units of both sides. Row 0 of each half is next to the other half. Columns count from the left of the
    /// screen.
    /// </summary>
    public TutorialRoundConf Round { get; set; } = new();

    /// <exception cref="JsonException">The text isn't a valid film.</exception>
    public static FilmConf Read(string json) =>
        (FilmConf?)new FactReader().Read(json, typeof(FilmConf)) ?? throw new JsonException("There is no film in it");
}
