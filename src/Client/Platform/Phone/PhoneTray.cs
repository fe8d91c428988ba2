using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Phone;

/// <summary>Shows notifications where a desktop has room for them: at the window that nobody looks at.</summary>
public sealed class PhoneTray(Stage stage, InProcessPhone phone) : ITickable
{
    public void Tick()
    {
        if (!stage.IsMinimized)
        {
            stage.Notice = null;
        }
        else if (phone.Notifications.TakeDue() is { } due)
        {
            stage.Notice = due.Title;
        }
    }
}
