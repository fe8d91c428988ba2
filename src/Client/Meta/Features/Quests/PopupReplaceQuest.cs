using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;

namespace Kesh.Client.Meta.Features.Quests;

/// <summary>Asks whether the player wants to watch a video to replace a quest with another one.</summary>
[UiScreen(ScreenType.PopupReplaceQuest)]
public sealed class PopupReplaceQuest : Window
{
    protected override void OnOpen(object? context)
    {
        var questId = ((ReplaceQuestContext)context!).QuestId;
        CloseOn(ButtonRole.Exit, ButtonRole.Overlay, ButtonRole.Cancel);
        OnClick(ButtonRole.Ok, () =>
        {
            CloseSelf();
            Streams.Raise(UiEvent.ShowAdForQuestReroll, new QuestRerollContext(QuestController.RerollPlacement, questId));
        });
    }
}
