using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Engine.Video;
using Kesh.Runtime;
using Kesh.Simulation;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.View;

/// <summary>
/// The films in the cards' windows. They aren't recordings: each film is a prepared fight that runs while the player
/// watches. So when a card changes, its film changes too.
/// </summary>
public sealed class FightFilms(Storage storage, BattleSettings settings, CardShows shows, Func<FightContent> content)
{
    private readonly Dictionary<string, VideoClip?> _known = [];

    /// <param name="name">Name of a file in assets/films, without its extension.</param>
    /// <returns>The film, or null if it doesn't exist.</returns>
    public VideoClip? Find(string name)
    {
        if (!_known.TryGetValue(name, out var clip))
        {
            var path = FolderPath.Find(AssetFolder.Path("films"), name + ".json");
            _known[name] = clip = path != null && File.Exists(path) ? Make(name, FilmConf.Read(File.ReadAllText(path))) : null;
        }

        return clip;
    }

    /// <summary>Creates the input for the fight of a film.</summary>
    public static FightInput CreateFight(FilmConf film, FightContent content, FightModeInfo grid)
    {
        var lastId = 0;
        return new FightInput
        {
            Content = content, Field = new FieldGeometry(grid.Rows, grid.Cols, grid.FieldScale), Seed = film.Seed,
            BlueCastleHp = film.Round.PlayerCastleHp, RedCastleHp = film.Round.EnemyCastleHp,
            Blue = film.Round.PlayerSummonSequence.ConvertAll(card => Place(card, static (cell, _) => cell.Col)),
            Red = film.Round.EnemySummonSequence.ConvertAll(card => Place(card, static (cell, cols) => cols - 1 - cell.Col)),
        };

        // Films count all columns from the left of the screen, but fights count each side's columns from that side's
        // own left.
        PlacedUnit Place(PlaceCardInfo card, Func<Cell, int, int> column)
        {
            var cell = card.Cell ?? throw new InvalidDataException($"A film must say where the card {card.CardId} stands");
            return new PlacedUnit(++lastId, card.CardId, new Coords((grid.Rows / 2) - 1 - cell.Row, column(cell, grid.Cols))) { LevelIndex = card.LevelIndex };
        }
    }

    private VideoClip Make(string name, FilmConf film)
    {
        var frame = FilmFrame.Around(film, settings.GetFightModeInfo(FightMode.Duel));
        return new VideoClip(
            name, new Template(name, root => new Node("Fight", root).Add(new FightFilm(film, frame, storage, settings, shows, content))), frame.Size);
    }
}
