namespace Kesh.Client.Platform.Tolv;

/// <summary>Connects the game with the phone's services, which are found by the names of their Java classes.</summary>
public interface IJavaBridge
{
    /// <summary>The game's window on the phone. Dialogs of the phone appear above it.</summary>
    IJavaObject CurrentActivity { get; }

    IJavaObject? GetStatic(string className, string field);

    /// <summary>Returns null if the class has no such number.</summary>
    int? GetStaticInt(string className, string field);

    object? CallStatic(string className, string method, params object?[] arguments);

    IJavaObject New(string className, params object?[] arguments);
}

/// <summary>A Java object, such as one of the phone's services or a listener that the game passes to them.</summary>
public interface IJavaObject
{
    object? Call(string method, params object?[] arguments);
}
