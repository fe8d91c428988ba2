using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Scene;
using Kesh.Engine.Tree;

namespace Kesh.Client.App.Scenes;

/// <summary>
/// Loads the pictures that a scene shows first. When the game starts for the first time, these pictures don't exist
/// yet. They are then drawn in the order of the requests.
/// </summary>
public static class ScenePictures
{
    private const string Figures = "units";

    private static readonly Dictionary<string, string[]> Folders = new()
    {
        [SceneNames.Loader] = ["splash", "ui"],
        [SceneNames.Base] = ["home", "ui", "icons", "portraits", "avatars", "frames", "emoji"],
        [SceneNames.CoreGameplay] = ["battle", "battle-ground", "ui", "icons", "portraits", "emoji", Figures],
    };

    /// <summary>Loads the scene's pictures. The task ends when all of them can be shown.</summary>
    public static Task Load(Stage stage, string scene) => Task.WhenAll(Folders[scene].Select(stage.Art.Load));

    /// <summary>
    /// Loads the pictures that home and battles share. This is used while it isn't known yet which of the two scenes
    /// comes next.
    /// </summary>
    public static Task LoadShared(Stage stage) =>
        Task.WhenAll(Folders[SceneNames.Base].Intersect(Folders[SceneNames.CoreGameplay]).Select(stage.Art.Load));

    /// <summary>
    /// Loads the pictures of a battle, including its battlefield. In the tutorial, the task doesn't wait for the units'
    /// pictures, which take longest. They are drawn while the player reads the instructions beside an empty field.
    /// </summary>
    public static Task LoadBattle(Stage stage, BattleContext battle)
    {
        var field = stage.Art.Load(new BattlegroundSkin(battle.GetBattlegroundSkin()).Folder);
        var others = Folders[SceneNames.CoreGameplay].Where(static folder => folder != Figures).Select(stage.Art.Load).ToList();
        var figures = stage.Art.Load(Figures);
        return Task.WhenAll([field, .. others, battle.IsTutorialFight ? Task.CompletedTask : figures]);
    }
}
