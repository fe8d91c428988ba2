using Kesh.Client.Battle.Match;
using Kesh.Client.DevTools;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using SkiaSharp;

namespace Kesh.Desktop.Ui;

/// <summary>What a visitor sees of the game before he has it: a fight, and home.</summary>
internal static class ReadmePictures
{
    /// <summary>Not a small one: with each round more cards come onto the field.</summary>
    private const int Round = 3;
    private const int Opponent = 2;

    public static void Draw(string folder, string language, int width, int height)
    {
        Directory.CreateDirectory(folder);
        using var game = new PaintedGame(width, height, language);
        foreach (var command in (string[])["set_rating 900", "add_tokens 600", "set_money 1 240", "set_money 2 1850"])
        {
            DebugLogConsole.Run(command);
        }

        // Who comes into another league is offered something there.
        game.Game.Step(2f);
        ScreenType.PopupOffer.Close();
        Save("home", seconds: 2f);
        Tweaks.Instance.AutoPlay = true;
        Streams.Raise(UiEvent.StartDuelFightWithBotId, Opponent);
        game.Game.Until(() => ScreenType.BattleIntro.IsOpened(), "the battle");
        for (var round = 1; round <= Round; round++)
        {
            game.Game.Until(() => Phase() == BattlePhase.RoundPreparation, "the cards of a round");
            game.Game.Until(() => Phase() == BattlePhase.RoundFight, "its fight");
        }

        Tweaks.Instance.AutoPlay = false;
        Save("fight", seconds: 6f);

        BattlePhase Phase() => game.Scene.Get<BattleContext>().BattlePhase.Value;

        void Save(string name, float seconds)
        {
            game.Game.Step(seconds);
            using var picture = game.Paint();
            using var bitmap = SKBitmap.FromImage(picture);
            foreach (ref var value in bitmap.GetPixelSpan())
            {
                // Nobody sees the last two bits of a colour, but they are a quarter of the file.
                value = (byte)((value & 0xFC) | (value >> 6));
            }

            using var pixels = bitmap.PeekPixels();
            using var opaque = pixels.WithAlphaType(SKAlphaType.Opaque);
            using var data = opaque!.Encode(new SKPngEncoderOptions(SKPngEncoderFilterFlags.AllFilters, 9))!;
            File.WriteAllBytes(Path.Combine(folder, name + ".png"), data.ToArray());
        }
    }
}
