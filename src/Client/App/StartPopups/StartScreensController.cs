using Kesh.Client.Ui.Screens;

namespace Kesh.Client.App.StartPopups;

/// <summary>Collects the popups that are due when the home screen opens.</summary>
public sealed class StartScreensController(IEnumerable<IScreenQueueAdder> installers, ScreenQueueController queueController)
{
    // These objects must exist from the start, because some of them listen to events.
    private readonly IScreenQueueAdder[] _installers = [.. installers];

    /// <summary>
    /// Clears the queue of popups and adds those that are due. Returns whether one of them delays the tutorial.
    /// </summary>
    public bool TryToEnqueueScreens()
    {
        queueController.Clear();
        var isAny = false;
        foreach (var installer in _installers)
        {
            isAny |= installer.TryEnqueue();
        }

        return isAny;
    }
}
