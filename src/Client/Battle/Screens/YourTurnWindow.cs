using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Battle.Screens;

/// <summary>The banner that announces the player's turn in a co-op battle.</summary>
[UiScreen(ScreenType.YourTurn)]
public sealed class YourTurnWindow : Window
{
    /// <remarks>It fades by itself, like the banner of a round.</remarks>
    public override bool Dissolves => false;
}
