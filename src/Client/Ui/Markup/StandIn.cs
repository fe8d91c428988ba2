using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Markup;

/// <summary>Replaces a component of the game in previews, where its code must not run.</summary>
internal sealed class StandIn(Type type) : Component
{
    /// <summary>The component's class. For a stand-in, this is the class that it replaces.</summary>
    public static Type TypeOf(Component component) => component is StandIn standIn ? standIn.Type : component.GetType();

    private Type Type => type;
}
