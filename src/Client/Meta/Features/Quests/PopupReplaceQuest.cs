using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Quests;
using Kesh.Core.Events;
using R3;

namespace Kesh.Client.Meta.Features.Quests;

/// <summary>
/// Asks whether the player wants to watch a video to replace a quest with another one. Closes when the quest can no
/// longer be replaced, for example because it has ended at midnight.
/// </summary>
[UiScreen(ScreenType.PopupReplaceQuest)]
public sealed class PopupReplaceQuest(UserInfo userInfo) : Window
{
    protected override void OnOpen(object? context)
    {
        var questId = ((ReplaceQuestContext)context!).QuestId;
        CloseOn(ButtonRole.Exit, ButtonRole.Overlay, ButtonRole.Cancel);
        WhileOpened.Add(Streams.Subscribe(SyncEvent.QuestsUpdated, () =>
        {
            if (userInfo.Quests.GetValueOrDefault(questId) is not { Status: QuestInfo.QuestStatus.Available, Rerolled: 0 })
            {
                CloseSelf();
            }
        }));
        OnClick(ButtonRole.Ok, () =>
        {
            CloseSelf();
            Streams.Raise(UiEvent.ShowAdForQuestReroll, new QuestRerollContext(QuestController.RerollPlacement, questId));
        });
    }
}
