/*
 * Fills a general message popup from the Context that its opener passes, and refuses to open
 * without one. The same text goes to both description roles, the buttons only close the window,
 * and no answer is returned. The layout is rebuilt last, once the texts, the state and the chest
 * are in place.
 */
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>Shows a title and a text, and optionally a picture or a chest.</summary>
[UiScreen(ScreenType.PopupCommon)]
public sealed class PopupCommonWindow : Window
{
    protected override void OnOpen(object? context)
    {
        var common = context as Context ?? throw new ArgumentException("The common popup needs to be told what to show.", nameof(context));
        SetText(TextRole.Title, common.Title);
        SetText(TextRole.Description, common.Text);
        SetText(TextRole.DescriptionFull, common.Text);
        CloseOn(ButtonRole.Ok, ButtonRole.Cancel, ButtonRole.Exit);
        // The text-only look needs both HideIcon and no chest. With HideIcon true and a Lootbox
        // set, the image layout is still chosen.
        SetState(common.HideIcon && common.Lootbox == null ? StateRole.ContentText : StateRole.ContentTextWithImage);
        common.Lootbox?.FillView(Refs, isOpened: false);
        LayoutUtils.MarkLayoutForRebuild(Node);
    }

    public sealed class Context
    {
        public string? Title { get; set; }

        public string? Text { get; set; }

        public bool HideIcon { get; set; }

        /// <summary>The chest to show, even if <see cref="HideIcon"/> is set.</summary>
        public Lootboxes? Lootbox { get; set; }
    }
}
