using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using SkiaSharp;

namespace Kesh.Ui.Tool;

/// <summary>
/// Takes pictures of films, the short fights in cards' windows that show what a card can do. If only one card is asked
/// for, the pictures show its whole window.
/// </summary>
internal static class FilmSheet
{
    private const int Moments = 4;

    /// <param name="card">Technical name of the card, or * for all.</param>
    /// <param name="picture">Path of the PNG file.</param>
    /// <param name="language">Code of the language, such as "en".</param>
    /// <param name="width">Width of the game's window, in pixels.</param>
    /// <param name="height">Height of the game's window, in pixels.</param>
    public static void Draw(string card, string picture, string language, int width, int height)
    {
        using var game = new PaintedGame(width, height, language);
        using var sheet = new PictureSheet();
        foreach (var record in game.User.Storage.Cards.Values.Where(record => record.ShowInDeck && (card == "*" || record.TechnicalName == card)))
        {
            ScreenType.CardPopup.Open(new CardWindowContext { CardInfo = new CardInfo(record) });
            game.Game.Step(0.5f);
            game.WaitForArt();
            for (var moment = 0; moment < Moments; moment++)
            {
                game.Game.Step(1.1f);
                sheet.Add($"{record.TechnicalName} {moment + 1}", card == "*" ? Cut(game) : game.Paint());
            }

            ScreenType.CardPopup.Close();
            game.Game.Step(0.3f);
        }

        sheet.Save(picture);
    }

    /// <summary>Returns a picture of the film without the window around it.</summary>
    private static SKImage Cut(PaintedGame game)
    {
        using var all = game.Paint();
        var film = Window.GetWindow(ScreenType.CardPopup)!.GetVideoPlayer(VideoPlayerRole.AbilityVideo)!.Node.Rect!.WorldBox;
        return all.Subset(new SKRectI((int)film.Min.X, (int)(all.Height - film.Max.Y), (int)film.Max.X, (int)(all.Height - film.Min.Y)));
    }
}
