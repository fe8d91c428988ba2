namespace Kesh.Core.Events;

/// <summary>
/// Declares the types of an event's payloads. An event without this attribute has no payload. The build fails if a call
/// to <c>Streams.Raise</c> or <c>Streams.Subscribe</c> names the event with the wrong types.
/// </summary>
/// <remarks>
/// The types are given as names, because many of them are in the client, which this project can't reference.
/// </remarks>
[AttributeUsage(AttributeTargets.Field)]
public sealed class CarriesAttribute(params string[] types) : Attribute
{
    public IReadOnlyList<string> Types => types;
}
