using System.Reflection;
using Autofac;
using Autofac.Features.AttributeFilters;

namespace Kesh.Client.Foundation.Container;

/// <summary>
/// The constructor of a class whose parameters are all found by their type. It is called directly, because the
/// container would first compile code for each class, so the game would start later.
/// </summary>
internal sealed class PlainConstructor
{
    private readonly ConstructorInfo _constructor;
    private readonly Type[] _services;

    private PlainConstructor(ConstructorInfo constructor, ParameterInfo[] parameters)
    {
        _constructor = constructor;
        _services = Array.ConvertAll(parameters, static parameter => parameter.ParameterType);
    }

    /// <summary>Returns null if only the container can create the class.</summary>
    public static PlainConstructor? Find(Type type) =>
        type.GetConstructors() is [var constructor] && constructor.GetParameters() is var parameters
        && !Array.Exists(parameters, static parameter => parameter.HasDefaultValue || parameter.IsDefined(typeof(ParameterFilterAttribute), true))
            ? new PlainConstructor(constructor, parameters)
            : null;

    public object Call(IComponentContext context) =>
        _constructor.Invoke(BindingFlags.DoNotWrapExceptions, null, Array.ConvertAll(_services, context.Resolve), null);
}
