using System.Collections;

namespace Kesh.Client.Platform.Tolv;

/// <summary>
/// A stand-in for a Java object, with methods that are written in C#. For example, the game passes listeners to the
/// phone in this way: new JavaObject("a.b.Listener") { ["onDone"] = args => … }.
/// </summary>
/// <param name="className">Name of the Java class or interface. It is only used in errors.</param>
public sealed class JavaObject(string className) : IJavaObject, IEnumerable
{
    private readonly Dictionary<string, Func<object?[], object?>> _methods = [];

    public Func<object?[], object?> this[string method]
    {
        set => _methods[method] = value;
    }

    public object? Call(string method, params object?[] arguments) => _methods.TryGetValue(method, out var call)
        ? call(arguments)
        : throw new MissingMethodException(className, method);

    IEnumerator IEnumerable.GetEnumerator() => _methods.Keys.GetEnumerator();
}
