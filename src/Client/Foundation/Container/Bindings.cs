using Autofac;
using Autofac.Builder;
using Autofac.Core;
using Autofac.Features.AttributeFilters;
using Kesh.Runtime;

namespace Kesh.Client.Foundation.Container;

/// <summary>Declares the objects of a <see cref="Level"/>.</summary>
/// <remarks>
/// A constructor can ask for a class that was added with <c>Single</c>, or for one of its base classes or interfaces.
/// Objects added with <see cref="Instance{T}"/>, <c>Slot</c> or <c>Face</c> are only found by the type given there. To
/// get all objects of a type, in the order in which they were declared, ask for IEnumerable&lt;T&gt;. To get a factory,
/// ask for Func&lt;…, T&gt;. An object with an id is only found if the parameter names the id:
/// [KeyFilter("PlayerDeck")].
/// </remarks>
public sealed class Bindings
{
    private readonly ContainerBuilder _builder;

    internal Bindings(ContainerBuilder builder) => _builder = builder;

    /// <summary>
    /// The objects that the level initializes, ticks and disposes, in the order in which they were declared.
    /// </summary>
    internal List<Bound> Singles { get; } = [];

    /// <param name="id">Distinguishes several objects of the same class; null if there is only one.</param>
    /// <param name="atOnce">
    /// Whether to create the object when the level starts, instead of on first use. Objects that the level initializes
    /// or ticks are always created at the start.
    /// </param>
    public void Single<T>(string? id = null, bool atOnce = false)
        where T : class
    {
        if (PlainConstructor.Find(typeof(T)) is { } constructor)
        {
            AddSingle(_builder.Register(context => (T)constructor.Call(context)), id, atOnce);
        }
        else
        {
            AddSingle(_builder.RegisterType<T>().WithAttributeFiltering(), id, atOnce);
        }
    }

    public void Single<T>(Func<Level, T> make, string? id = null, bool atOnce = false)
        where T : class => AddSingle(_builder.Register(context => make(context.Resolve<Level>())), id, atOnce);

    /// <summary>Creates a new object each time one is requested.</summary>
    public void Each<T>()
        where T : class => _builder.RegisterType<T>().AsSelf().AsImplementedInterfaces().WithAttributeFiltering().ExternallyOwned();

    /// <summary>Adds an object that was created elsewhere. The level never initializes, ticks or disposes it.</summary>
    public void Instance<T>(T instance, string? id = null)
        where T : class
    {
        var registration = _builder.RegisterInstance(instance).ExternallyOwned();
        _ = id == null ? registration.As<T>() : registration.Keyed<T>(id);
    }

    public void Slot<T>(Slot<T> slot)
        where T : class
    {
        Instance(slot);
        _builder.Register(_ => slot.Value ?? throw new DependencyResolutionException($"There is no {typeof(T).Name} yet."))
            .ExternallyOwned();
    }

    /// <summary>
    /// Adds a type whose object is looked up for each request. This doesn't make the level initialize, tick or dispose
    /// the object.
    /// </summary>
    public void Face<T>(Func<Level, T> get)
        where T : class => _builder.Register(context => get(context.Resolve<Level>())).ExternallyOwned();

    private void AddSingle<T, TData>(IRegistrationBuilder<T, TData, SingleRegistrationStyle> registration, string? id, bool atOnce)
        where T : class
    {
        var bound = new Bound(typeof(T), id, atOnce);
        registration.SingleInstance().ExternallyOwned().OnActivated(made => bound.Made = made.Instance);
        Type[] services = [typeof(T), .. BasesOf(typeof(T)), .. typeof(T).GetInterfaces()];
        registration.As(Array.ConvertAll<Type, Service>(services, service => id == null ? new TypedService(service) : new KeyedService(id, service)));

        Singles.Add(bound);
    }

    private static IEnumerable<Type> BasesOf(Type type)
    {
        for (var at = type.BaseType; at != null && at != typeof(object); at = at.BaseType)
        {
            yield return at;
        }
    }

    internal sealed class Bound(Type type, string? id, bool atOnce)
    {
        public object? Made { get; set; }

        private bool IsNeededAtOnce => atOnce ||
            type.IsAssignableTo<IInitializable>() || type.IsAssignableTo<ITickable>() || type.IsAssignableTo<ILateTickable>();

        public void Start(IComponentContext context)
        {
            if (IsNeededAtOnce)
            {
                _ = id == null ? context.Resolve(type) : context.ResolveKeyed(id, type);
            }
        }
    }
}
