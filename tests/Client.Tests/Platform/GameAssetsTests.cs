/*
 * Checks that GameAssets finds skeletons by the names used in content and keeps them, so that a
 * second request returns the same object. A name without an asset must give null, not an
 * exception.
 */
using Kesh.Client.Tests.Foundation;
using Kesh.Client.Ui.Sounds;
using Kesh.Engine.Scenes;
using Kesh.Engine.Skeletons;

namespace Kesh.Client.Tests.Platform;

public sealed class GameAssetsTests : SceneTest
{
    [Fact]
    public void Skeletons_are_loaded_by_the_paths_that_the_content_names()
    {
        var assets = new GameAssets(Stage, "");
        var laugh = assets.Load<SkeletonData>("emoji/laugh");
        Assert.NotEmpty(laugh!.Figures[0].Rig.Animations);
        Assert.Same(laugh, assets.Load<SkeletonData>("emoji/laugh"));
        Assert.Null(assets.Load<SkeletonData>("emoji/nosuch"));
        Assert.Null(assets.Load<SkeletonData>("../art/emoji/../../art/emoji/laugh/../../../nosuch"));
        Assert.Null(assets.Load<Template>("notices/notification")); // Only a scene with windows has templates.
    }
}
