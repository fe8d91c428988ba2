namespace Kesh.Testing;

/// <summary>A game's way to the room service and back. What goes over it consists of the framework's own values.</summary>
public interface IRoomLine
{
    /// <summary>Milliseconds there and back.</summary>
    int RoundTrip { get; }

    /// <summary>False once the other end has been silent for too long.</summary>
    bool IsUp { get; }

    /// <summary>A new connection.</summary>
    void Open();

    void Send(params object[] request);

    /// <summary>None when nothing more has come by now.</summary>
    object[]? Receive();
}
