namespace Kesh.Client.Platform.Tolv;

/// <summary>The way to the services on the phone's side, which are known by the names of their classes there.</summary>
public interface IJavaBridge
{
    /// <summary>The window that belongs to the game: what the phone shows appears above it.</summary>
    IJavaObject CurrentActivity { get; }

    IJavaObject? GetStatic(string className, string field);

    /// <summary>None where the class has no such number.</summary>
    int? GetStaticInt(string className, string field);

    object? CallStatic(string className, string method, params object?[] arguments);

    IJavaObject New(string className, params object?[] arguments);
}

/// <summary>An object of the phone's side, or one that the game hands over to be called back.</summary>
public interface IJavaObject
{
    object? Call(string method, params object?[] arguments);
}
