using Autofac;
using Autofac.Features.AttributeFilters;
using Autofac.Features.ResolveAnything;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Foundation.Container;

/// <summary>
/// A container of objects that belong to the process, to a login or to a scene. What a level doesn't contain comes from
/// the level above.
/// </summary>
public sealed class Level : IDisposable
{
    private readonly ILifetimeScope _scope;
    private readonly List<Bindings.Bound> _singles;
    private readonly CompositeDisposable _ticks = [];
    private bool _isDisposed;

    /// <param name="above">The level above; null for the process.</param>
    /// <param name="loop">The loop that calls the level's ticks.</param>
    /// <param name="install">Declares the level's objects.</param>
    public Level(Level? above, FrameLoop loop, Action<Bindings> install)
    {
        List<Bindings.Bound>? singles = null;
        if (above == null)
        {
            var builder = new ContainerBuilder();
            builder.RegisterSource(new AnyConcreteTypeNotAlreadyRegisteredSource(static type => type.IsAssignableTo<Component>())
                .WithRegistrationsAs(static component => component.ExternallyOwned().WithAttributeFiltering()));
            Bind(builder);
            _scope = builder.Build();
        }
        else
        {
            _scope = above._scope.BeginLifetimeScope(Bind);
        }

        _singles = singles!;
        foreach (var single in _singles)
        {
            single.Start(_scope);
        }

        foreach (var single in _singles)
        {
            (single.Made as IInitializable)?.Initialize();
        }

        foreach (var single in _singles)
        {
            if (single.Made is ITickable ticked)
            {
                _ticks.Add(loop.Every(FramePhase.Update, ticked.Tick));
            }

            if (single.Made is ILateTickable late)
            {
                _ticks.Add(loop.Every(FramePhase.LateUpdate, late.LateTick));
            }
        }

        void Bind(ContainerBuilder builder)
        {
            builder.RegisterInstance(this).ExternallyOwned();
            var bindings = new Bindings(builder);
            install(bindings);
            singles = bindings.Singles;
        }
    }

    /// <summary>
    /// Creates and disposes an example level, because the first level of a process takes much longer to create than
    /// later ones. Can run on another thread while the game's window opens.
    /// </summary>
    public static void WarmUp()
    {
        using var loop = new FrameLoop();
        using var above = new Level(null, loop, static bindings =>
        {
            bindings.Instance("text");
            bindings.Slot(new Slot<Version>());
            bindings.Single<First>();
            bindings.Each<Second>();
        });
        using var level = new Level(above, loop, static bindings => bindings.Single<Third>(atOnce: true));
    }

    public T Get<T>()
        where T : notnull => _scope.Resolve<T>();

    /// <summary>Creates a component with the services that its constructor asks for.</summary>
    public Component Create(Type component) => (Component)(PlainConstructor.Find(component)?.Call(_scope) ?? _scope.Resolve(component));

    public void Dispose()
    {
        if (_isDisposed)
        {
            return;
        }

        _isDisposed = true;
        _ticks.Dispose();
        foreach (var single in _singles)
        {
            (single.Made as IDisposable)?.Dispose();
        }

        _scope.Dispose();
    }

    private sealed record First(string Text);

    private sealed record Second(First First);

    private sealed record Third(Func<Second> Make, IEnumerable<First> All);
}
