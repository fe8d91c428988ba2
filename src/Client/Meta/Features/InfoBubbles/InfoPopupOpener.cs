/*
 * Opens and closes info bubbles on two UI events, with the context supplying both the anchor and
 * the screen, so the screen passed to the base class isn't used.
 */
using Kesh.Client.Records;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Features.InfoBubbles;

public sealed class InfoPopupOpener(Stage stage)
    : PopupOpener<AbstractInfoBubbleContext>(stage, ScreenType.InfoBubble, UiEvent.OpenInfoPopup, UiEvent.CloseInfoBubble)
{
    protected override UiRect? GetAnchor(AbstractInfoBubbleContext context) => context.Anchor;

    protected override ScreenType GetScreen(AbstractInfoBubbleContext context) => context.Screen;
}
