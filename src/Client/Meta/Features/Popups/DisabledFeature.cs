using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Ui.Markup;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>Shows a notice when the player clicks the button of a feature that isn't available yet.</summary>
public sealed class DisabledFeature(BattleSettings battleSettings, UiSharedPool pool, Canvas canvas, Slot<Storage> storage) : Component
{
    /// <summary>The element above which the notice appears; null for the button itself.</summary>
    [Authored]
    public UiRect? MountPoint { get; set; }

    public void OnClick() =>
        new FeatureNotice(battleSettings, pool, canvas, storage).Show(MountPoint ?? Node.Rect!);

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
