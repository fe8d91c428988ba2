using System.Numerics;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Engine.Scenes;
using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>Shows a short text that rises from something that the player can't use, and fades out.</summary>
public sealed class FeatureNotice(BattleSettings battleSettings, UiSharedPool pool, Canvas canvas, Slot<Storage> storage)
{
    /// <param name="at">The UI element in whose middle the notice appears.</param>
    /// <param name="text">Text of the notice. If it is null, the notice says that the feature will come later.</param>
    public void Show(UiRect at, string? text = null)
    {
        if (ResourceManagerExt.LoadResource<Template>(battleSettings.FxDisabled, nullable: false) is not { } template)
        {
            return;
        }

        var notice = pool.GetEffect(template, canvas.Node, overrideSorting: true);
        notice.WorldPosition = at.WorldBox.Center;
        notice.Get<ReferenceView>()?.SetText(TextRole.Title, text ?? storage.Value?.GetPhrase("Hint_tmp_00"));
        KeepInside(notice.Rect, canvas.Node.Rect);
    }

    /// <summary>Moves the notice sideways if it reaches beyond the window's left or right edge.</summary>
    private static void KeepInside(UiRect? notice, UiRect? window)
    {
        if (notice is null || window is null)
        {
            return;
        }

        var (box, room) = (notice.WorldBox, window.WorldBox);
        var (left, right) = (room.Min.X - box.Min.X, room.Max.X - box.Max.X);
        if (left < right)
        {
            notice.Node.WorldPosition += new Vector2(Math.Clamp(0f, left, right), 0f);
        }
    }
}
