using Kesh.Client.Ui.Screens;

namespace Kesh.Client.App.StartPopups;

/// <summary>Asks what popups are due when the player has come home.</summary>
public sealed class StartScreensController(IEnumerable<IScreenQueueAdder> installers, ScreenQueueController queueController)
{
    // Made now, not when they are first asked: some listen to what happens until then.
    private readonly IScreenQueueAdder[] _installers = [.. installers];

    /// <summary>Whether any was.</summary>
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
