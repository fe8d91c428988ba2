using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Layout;

/// <summary>On a whole screen with its title and way back at the top: what comes up over it for a moment leaves them free.</summary>
public sealed class WindowHeading : Component;
