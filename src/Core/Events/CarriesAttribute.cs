namespace Kesh.Core.Events;

/// <summary>
/// Declares the types of an event's payloads. They are given by name because many are in the client. An event without
/// this attribute has no payload. The compiler checks raises and subscriptions against it.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class CarriesAttribute(params string[] types) : Attribute
{
    public IReadOnlyList<string> Types => types;
}
