using Kesh.Client.Foundation;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Gestures;

/// <summary>
/// Reports when the player shakes the device, changes the number of fingers that touch it, or swipes sideways on a tab
/// of the home screen.
/// </summary>
public sealed class GesturesController(Stage stage, AppContext appContext) : IStorageUser, IInitializable, ITickable
{
    private readonly ShakeDetector _shakes = new();
    private readonly SwipeDetector _swipes = new(stage, appContext);
    private int _prevTouchesCount;

    public void Initialize() => _shakes.Start(stage.Acceleration);

    public void SetStorage(Storage storage) => _swipes.Settings = storage.UiSettings;

    public void SetSwipesActive(bool value) => _swipes.IsActive = value;

    public void Tick()
    {
        if (_shakes.Step(stage.Acceleration, stage.Loop.Clock.Time))
        {
            Streams.Raise(UiEvent.DeviceShaken);
        }

        var count = stage.Pointers.TouchCount;
        if (count != _prevTouchesCount)
        {
            _prevTouchesCount = count;
            Streams.Raise(UiEvent.TouchCountChanged, count);
        }

        _swipes.Step();
    }
}
