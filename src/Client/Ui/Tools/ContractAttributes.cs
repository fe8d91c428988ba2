namespace Kesh.Client.Ui.Tools;

/// <summary>
/// Events that a window's code waits for: without them it goes no further, so its file must have clips that tell them.
/// Roles need no such list; they are read from the code itself.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class NeedsEventsAttribute(params string[] names) : Attribute
{
    public string[] Names => names;
}

/// <summary>Roles that a window's code names although its own file may lack them.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class MayLackAttribute(params object[] roles) : Attribute
{
    public IEnumerable<string> Roles => roles.Select(role => $"{role.GetType().Name}.{role}");
}
