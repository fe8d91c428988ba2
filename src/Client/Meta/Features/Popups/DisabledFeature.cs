using Kesh.Client.App.Container;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Tools;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>On the button of something that can't be used yet: a touch says so.</summary>
[MayLack(TextRole.Title)] // The notice has it.
public sealed class DisabledFeature(BattleSettings battleSettings, UiSharedPool pool, Canvas canvas, Slot<Storage> storage) : Component
{
    /// <summary>Where the notice shows; the button itself unless set.</summary>
    [Authored]
    public UiRect? MountPoint { get; set; }

    public void OnClick()
    {
        if (ResourceManagerExt.LoadResource<Template>(battleSettings.FxDisabled, nullable: false) is not { } template)
        {
            return;
        }

        var notice = pool.GetEffect(template, canvas.Node);
        notice.WorldPosition = (MountPoint?.Node ?? Node).WorldPosition;
        notice.Get<ReferenceView>()?.SetText(TextRole.Title, storage.Value?.GetPhrase("Hint_tmp_00"));
    }

    protected override void OnEnable()
    {
        if (Node.Get<Button>() is { } button)
        {
            button.Clicked += OnClick;
        }
    }

    protected override void OnDisable()
    {
        if (Node.Get<Button>() is { } button)
        {
            button.Clicked -= OnClick;
        }
    }
}
