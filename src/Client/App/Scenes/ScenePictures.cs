using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Scene;
using Kesh.Engine.Tree;

namespace Kesh.Client.App.Scenes;

/// <summary>
/// The folders of pictures that a scene shows first. On a first start they have to be drawn: what is asked for first is
/// there first.
/// </summary>
public static class ScenePictures
{
    private static readonly Dictionary<string, string[]> Folders = new()
    {
        [SceneNames.Loader] = ["splash", "ui"],
        [SceneNames.Base] = ["home", "ui", "icons", "portraits", "avatars", "frames", "emoji"],
        [SceneNames.CoreGameplay] = ["battle", "ui", "icons", "portraits", "units", "emoji"],
    };

    /// <summary>Ends when all of them can be seen.</summary>
    public static Task Load(Stage stage, string scene) => Task.WhenAll(Folders[scene].Select(stage.Art.Load));

    /// <summary>With the field on which it is fought.</summary>
    public static Task LoadBattle(Stage stage, BattleContext battle) => Task.WhenAll(
        stage.Art.Load(new BattlegroundSkin(battle.GetBattlegroundSkin()).Folder), Load(stage, SceneNames.CoreGameplay));
}
