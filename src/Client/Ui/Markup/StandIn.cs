using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Markup;

/// <summary>Takes the place of a component of the game where its code shouldn't run.</summary>
internal sealed class StandIn(Type type) : Component
{
    /// <summary>The class by which files name the component.</summary>
    public static Type TypeOf(Component component) => component is StandIn standIn ? standIn.Type : component.GetType();

    private Type Type => type;
}
