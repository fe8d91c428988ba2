using Kesh.Client.Foundation;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.App.Scenes;

/// <summary>Reports that the home scene is loaded, and each touch that begins in it.</summary>
public sealed class BaseSceneController(Stage stage, AppContext appContext) : IInitializable, ITickable
{
    public void Initialize()
    {
        if (appContext.AppPhase.Value != AppPhase.Battle)
        {
            // Show the loader's splash screen again, with a full progress bar, until the home screen is open.
            ScreenType.MainLoadingSplashScreen.Open(1f);
        }

        Streams.Raise(SceneEvent.BaseLoaded);
    }

    public void Tick()
    {
        foreach (var happened in stage.Input)
        {
            if (happened.Kind == InputKind.PointerDown)
            {
                Streams.Raise(UiEvent.BaseScreenTouch);
            }
        }
    }
}
