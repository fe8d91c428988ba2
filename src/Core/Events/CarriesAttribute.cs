namespace Kesh.Core.Events;

/// <summary>
/// The payload of an event, or both of them, by the names of their types, since many are declared by the client. An
/// event without it is raised bare. The compiler holds raises and subscriptions against it.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class CarriesAttribute(params string[] types) : Attribute
{
    public IReadOnlyList<string> Types => types;
}
