using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Ui.Feedback;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Engine.Scenes;
using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>Shows a short text that rises from something that the player can't use, and fades out.</summary>
public sealed class FeatureNotice(BattleSettings battleSettings, UiSharedPool pool, Canvas canvas, Slot<Storage> storage)
{
    /// <param name="at">The UI element above which the notice appears.</param>
    /// <param name="text">Text of the notice. If it is null, the notice says that there is nothing here.</param>
    public void Show(UiRect at, string? text = null)
    {
        if (ResourceManagerExt.LoadResource<Template>(battleSettings.FxDisabled, nullable: false) is not { } template)
        {
            return;
        }

        Notice.Show(pool, template, canvas.Node, text ?? storage.Value?.GetPhrase("Hint_tmp_00"), at);
    }

    /// <inheritdoc cref="Notice.EndOwned"/>
    public void End() => Notice.EndOwned(canvas.Node);
}
