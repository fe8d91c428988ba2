using Kesh.Client.Meta.Features.InfoBubbles;
using Kesh.Client.Records;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Battle.Screens;

/// <summary>Opens the window that explains a modifier of the adventure run.</summary>
public sealed class BattleBonusInfoOpener(Stage stage) : PopupOpener<BattleBonusInfoContext>(
    stage, ScreenType.BattleBonusInfo, UiEvent.OpenBattleBonusInfo, UiEvent.CloseBattleBonusInfo)
{
    protected override UiRect? GetAnchor(BattleBonusInfoContext context) => context.Anchor;
}
