using Kesh.Client.Meta.Features.InfoBubbles;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;

namespace Kesh.Client.Battle.Screens;

/// <summary>Explains a modifier of the adventure run. The window closes at the next touch.</summary>
[UiScreen(ScreenType.BattleBonusInfo)]
public sealed class BattleBonusInfoWindow() : PopupWindow<BattleBonusInfoContext>(UiEvent.CloseBattleBonusInfo)
{
    protected override void Show(BattleBonusInfoContext context)
    {
        SetText(TextRole.Title, context.Data.Modifier.Title);
        SetText(TextRole.Description, context.Data.GetDescription());
        SetImage(ImageRole.Icon, context.Data.Icon);
    }
}
