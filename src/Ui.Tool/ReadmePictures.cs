using Kesh.Client.Battle.Match;
using Kesh.Client.DevTools;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using SkiaSharp;

namespace Kesh.Ui.Tool;

/// <summary>Takes the pictures for the README: the home screen and a fight.</summary>
internal static class ReadmePictures
{
    /// <summary>The round whose fight is shown. Later rounds have more units on the field.</summary>
    private const int Round = 3;
    private const int Opponent = 2;

    private const int Quality = 90;

    public static void Draw(string folder, string language, int width, int height)
    {
        Directory.CreateDirectory(folder);
        using var game = new PaintedGame(width, height, language);
        foreach (var command in (string[])["set_rating 900", "add_tokens 600", "set_money 1 240", "set_money 2 1850"])
        {
            DebugLogConsole.Run(command);
        }

        // Offers open by themselves when a player reaches a new league. Close them one after the other.
        game.Game.Step(2f);
        var popups = game.Game.Get<ScreenQueueController>();
        game.Game.Until(
            () =>
            {
                UIController.GoBackToScreen(ScreenType.Home);
                return !popups.IsActive;
            },
            "the end of the offers");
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
            using var data = picture.Encode(SKEncodedImageFormat.Jpeg, Quality);
            File.WriteAllBytes(Path.Combine(folder, name + ".jpg"), data.ToArray());
        }
    }
}
