using Kesh.Client.App.Container;
using Kesh.Client.Ui.Screens;
using Kesh.Runtime;

namespace Kesh.Client.App.Scenes;

/// <summary>Leads the game from its start, or a reload, to the base scene.</summary>
public sealed class LoadingController : IInitializable
{
    public void Initialize()
    {
        Log.Info("#loader# Initialized");
        ScreenType.MainLoadingSplashScreen.Open();
    }
}
