using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Phone;

/// <summary>
/// Shows the phone's notifications on a desktop: outside the game while its window is minimized, otherwise inside.
/// </summary>
public sealed class PhoneTray(Stage stage, InProcessPhone phone) : ITickable
{
    /// <summary>Folder of the notifications' pictures in the library.</summary>
    private const string Icons = "icons/";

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
            stage.Notice = new SystemNotice(due.Title, due.Text, Icons + due.Icon);
        }
    }
}
