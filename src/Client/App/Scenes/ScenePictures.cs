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
    private const string Figures = "units";

    private static readonly Dictionary<string, string[]> Folders = new()
    {
        [SceneNames.Loader] = ["splash", "ui"],
        [SceneNames.Base] = ["home", "ui", "icons", "portraits", "avatars", "frames", "emoji"],
        [SceneNames.CoreGameplay] = ["battle", "ui", "icons", "portraits", "emoji", Figures],
    };

    /// <summary>Ends when all of them can be seen.</summary>
    public static Task Load(Stage stage, string scene) => Task.WhenAll(Folders[scene].Select(stage.Art.Load));

    /// <summary>What home and battles both show, as long as nobody knows which of them comes next.</summary>
    public static Task LoadShared(Stage stage) =>
        Task.WhenAll(Folders[SceneNames.Base].Intersect(Folders[SceneNames.CoreGameplay]).Select(stage.Art.Load));

    /// <summary>
    /// With the field on which it is fought. A guided fight begins with an empty one: the figures, which take longest, are
    /// drawn while the player reads what to do.
    /// </summary>
    public static Task LoadBattle(Stage stage, BattleContext battle)
    {
        var field = stage.Art.Load(new BattlegroundSkin(battle.GetBattlegroundSkin()).Folder);
        var others = Folders[SceneNames.CoreGameplay].Where(static folder => folder != Figures).Select(stage.Art.Load).ToList();
        var figures = stage.Art.Load(Figures);
        return Task.WhenAll([field, .. others, battle.IsTutorialFight ? Task.CompletedTask : figures]);
    }
}
