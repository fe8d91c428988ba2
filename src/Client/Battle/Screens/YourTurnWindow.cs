using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Battle.Screens;

/// <summary>The banner that announces the player's turn in a co-op battle.</summary>
[UiScreen(ScreenType.YourTurn)]
public sealed class YourTurnWindow : Window
{
    /// <remarks>The banner fades by itself, like that of a round.</remarks>
    public override bool Dissolves => false;
}
