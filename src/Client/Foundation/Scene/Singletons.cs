using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Foundation.Scene;

/// <summary>
/// Finds or creates components that exist only once and outlive every scene. After one was destroyed, it isn't created
/// again.
/// </summary>
public sealed class Singletons(Stage stage, SceneManager scenes)
{
    private readonly Dictionary<Type, Component> _known = [];

    /// <summary>
    /// Returns the component of this type. The first call takes it from the scene or creates it. Null if it was
    /// destroyed.
    /// </summary>
    public T? Get<T>()
        where T : Component, new()
    {
        if (!_known.TryGetValue(typeof(T), out var component))
        {
            _known[typeof(T)] = component = FindOrMake<T>();
        }

        if (component.IsDestroyed)
        {
            Log.Warning(
                $"[Singleton] Instance '{typeof(T)}' already destroyed on application quit. " +
                "Won't create again - returning null.");
            return null;
        }

        return (T)component;
    }

    private T FindOrMake<T>()
        where T : Component, new()
    {
        var found = new List<T>();
        stage.Root.GetAllInChildren(found);
        found.RemoveAll(static component => component.GetType() != typeof(T));
        if (found.Count == 0)
        {
            return new Node($"(singleton) {typeof(T)}", scenes.Lasting).Add(new T());
        }

        if (found.Count > 1)
        {
            Log.Error(
                "[Singleton] Something went really wrong  - there should never be more than 1 singleton! " +
                "Reopening the scene might fix it.");
        }

        found[0].Node.SetParent(scenes.Lasting);
        return found[0];
    }
}
