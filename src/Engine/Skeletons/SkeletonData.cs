using System.Numerics;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Skeletons;

/// <summary>
/// What a skeleton shows: one figure, or several that play the same animations, each with its own delay. Several
/// skeletons can share one instance.
/// </summary>
public sealed class SkeletonData
{
    private readonly Dictionary<string, Motion> _motions = [];

    public SkeletonData(string path, params Figure[] figures)
    {
        Path = path;
        Figures = figures;
        foreach (var name in figures.SelectMany(f => f.Rig.Animations.Keys).Distinct())
        {
            _motions[name] = new Motion(name, figures);
        }
    }

    public string Path { get; }

    public IReadOnlyList<Figure> Figures { get; }

    public IReadOnlyCollection<string> AnimationNames => _motions.Keys;

    public bool HasAnimation(string? name) => name != null && _motions.ContainsKey(name);

    /// <summary>Returns the length of an animation in seconds, or 0 if there is no such animation.</summary>
    public float GetDuration(string? name) => Find(name)?.Length ?? 0f;

    /// <summary>Whether the author meant the animation to repeat.</summary>
    public bool IsMeantToLoop(string? name) => Find(name)?.PerFigure.Any(a => a is { IsLoop: true }) ?? false;

    internal Motion? Find(string? name) => name == null ? null : _motions.GetValueOrDefault(name);

    /// <summary>
    /// An animation of the whole skeleton. It consists of its figures' animations with the same name.
    /// </summary>
    internal sealed class Motion
    {
        public Motion(string name, Figure[] figures)
        {
            Name = name;
            PerFigure = Array.ConvertAll(figures, f => f.Rig.Animations.GetValueOrDefault(name));
            for (var i = 0; i < figures.Length; i++)
            {
                if (PerFigure[i] is { Length: > 0f } animation)
                {
                    Length = Math.Max(Length, animation.Length + figures[i].Delay);
                }
            }
        }

        public string Name { get; }

        public RigAnimation?[] PerFigure { get; }

        public float Length { get; }
    }
}

/// <summary>A drawn figure with its position in a group.</summary>
public sealed class Figure
{
    /// <param name="at">
    /// Position of the figure's ground point in the group, in hundredths of a world unit with y pointing down.
    /// </param>
    /// <param name="delay">
    /// Time by which the figure's animations lag behind, in seconds; negative if they are ahead.
    /// </param>
    public Figure(Rig rig, Vector2 at = default, float scale = 1f, float delay = 0f)
    {
        Rig = rig;
        Delay = delay;
        Sprites = new Sprite?[rig.Parts.Length];
        Rims = new Sprite?[rig.Parts.Length];
        var size = rig.Scale * scale / 100f;
        ToWorld = Matrix3x2.CreateTranslation(-rig.Origin)
            * Matrix3x2.CreateScale(size, -size)
            * Matrix3x2.CreateTranslation(at.X / 100f, -at.Y / 100f);
    }

    public Rig Rig { get; }

    public float Delay { get; }

    /// <summary>
    /// Pictures of the parts, each with the size and pivot of the whole drawing. Null shows a placeholder.
    /// </summary>
    public Sprite?[] Sprites { get; }

    /// <summary>
    /// Pictures of the parts' rims, which are white and a little larger than the parts. Null for figures without rims.
    /// </summary>
    public Sprite?[] Rims { get; }

    /// <summary>Size of the whole drawing, in world units; 0 if there is no picture.</summary>
    public Vector2 Size => (Array.Find(Sprites, static sprite => sprite != null)?.Size ?? default) * ToWorld.M11;

    /// <summary>Transforms drawing coordinates, whose y points down, to world units.</summary>
    public Matrix3x2 ToWorld { get; }
}
