namespace Kesh.Client.Ui.Tools;

/// <summary>
/// Lists the animation events to which the code of a window or other component reacts. The XML file that contains the
/// component must have clips that raise them.
/// </summary>
/// <remarks>Roles need no such list, because <see cref="ScreenCheck"/> reads them from the window's code.</remarks>
[AttributeUsage(AttributeTargets.Class)]
public sealed class NeedsEventsAttribute(params string[] names) : Attribute
{
    public string[] Names => names;
}

/// <summary>Lists the roles that the code of a window uses although the window's own file may not have them.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class MayLackAttribute(params object[] roles) : Attribute
{
    public IEnumerable<string> Roles => roles.Select(role => $"{role.GetType().Name}.{role}");
}
