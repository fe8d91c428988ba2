using Kesh.Client.Foundation.Assets;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Content.Economy;
using Kesh.Engine.Skeletons;

namespace Kesh.Client.Records;

public static class EmojiRecords
{
    /// <param name="isAlternative">Whether to show the emoji as the opponent sees it, if that differs.</param>
    public static void InitView(this Emoji emoji, ReferenceView view, bool isAlternative)
    {
        var path = isAlternative && emoji.PathForEnemy != "" ? emoji.PathForEnemy : emoji.Path;
        if (view.GetObject(ObjectRole.AnimationRoot)?.Get<Skeleton>() is { } skeleton)
        {
            var data = path == "" ? null : ResourceManagerExt.LoadResource<SkeletonData>(path);
            if (skeleton.Data != data)
            {
                skeleton.Clear();
                skeleton.Data = data;
                skeleton.Restart();
            }
        }

        ResetAnimation(view);
    }

    /// <summary>Returns the emoji to its resting pose.</summary>
    public static void ResetAnimation(ReferenceView? view) => view?.SetState(StateRole.StaticAnimation);
}
