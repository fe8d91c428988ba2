using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Phone;

/// <summary>
/// Shows the phone's notifications on a desktop: in the window's title while it is minimized, otherwise in the game.
/// </summary>
public sealed class PhoneTray(Stage stage, InProcessPhone phone) : ITickable
{
    public void Tick()
    {
        var due = phone.Notifications.TakeDue();
        if (!stage.IsMinimized)
        {
            stage.Notice = null;
            if (due != null)
            {
                Streams.Raise(UiEvent.ShowNotification, due.Title);
            }
        }
        else if (due != null)
        {
            stage.Notice = due.Title;
        }
    }
}
