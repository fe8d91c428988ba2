using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Particles;

/// <summary>Emits particles from its node, in the world or on a canvas. It plays whenever it becomes active.</summary>
public sealed class ParticleSystem : Renderer, IUpdated
{
    private const float Radians = MathF.PI / 180f;

    private readonly Particle[] _particles;
    private int _count;
    private float _time;
    private float _due;
    private bool _isPlaying;
    private Sprite? _sprite;

    public ParticleSystem(ParticleRecipe recipe)
    {
        Recipe = recipe;
        _particles = new Particle[recipe.Capacity];
    }

    public ParticleRecipe Recipe { get; }

    /// <summary>
    /// Factor that converts the recipe's distances and sizes to the node's units: 0.01 in the world, and 1 on a canvas.
    /// </summary>
    public float UnitSize { get; set; } = 0.01f;

    /// <summary>
    /// Time over which particles are emitted, in seconds. A looping recipe repeats it. Particles may live longer.
    /// </summary>
    public float Duration => Recipe.Length;

    /// <summary>
    /// Whether to emit new particles while the effect plays. If not, the existing ones still move on.
    /// </summary>
    public bool IsEmitting { get; set; } = true;

    public int Count => _count;

    /// <summary>Whether there are particles, or the time for emitting them isn't over.</summary>
    public bool IsAlive => _isPlaying || _count > 0;

    /// <summary>Source of random numbers. Tests replace it with one that always gives the same numbers.</summary>
    public Random Random { get; set; } = Random.Shared;

    /// <summary>Starts emitting from the beginning. Existing particles stay.</summary>
    public void Play()
    {
        _isPlaying = true;
        _time = 0f;
        _due = 0f;
        Emit(Recipe.Burst);
    }

    /// <summary>Removes all particles.</summary>
    public void Clear()
    {
        _count = 0;
        MarkChanged();
    }

    public void Update()
    {
        if (!IsAlive)
        {
            return;
        }

        var seconds = Stage.Loop.Clock.Delta;
        Move(seconds);
        if (_isPlaying)
        {
            LetOut(seconds);
        }

        MarkChanged();
    }

    protected override void Draw(DrawList list, in DrawScope scope)
    {
        if (_count == 0)
        {
            return;
        }

        var own = scope;
        var place = Recipe.IsFollowing ? Matrix3x2.CreateScale(UnitSize) * Node.WorldMatrix : Matrix3x2.Identity;
        var picture = _sprite == null ? 1f : Math.Max(_sprite.Size.X, _sprite.Size.Y);
        for (var i = 0; i < _count; i++)
        {
            ref readonly var particle = ref _particles[i];
            var age = particle.Age / particle.Life;
            own.Alpha = scope.Alpha * Opacity * Recipe.Alpha.At(age);
            var size = particle.Size * Recipe.Grow.At(age) / picture;
            var (sin, cos) = MathF.SinCos(particle.Turn * Radians);
            var m = new Matrix3x2(
                cos * size, sin * size, -sin * size, cos * size, particle.Position.X, particle.Position.Y) * place;
            if (_sprite != null)
            {
                list.Add(_sprite, m, own, particle.Color, FillPhase, ShownFillColor);
            }
            else
            {
                list.Add(null, new Vector2(-0.5f), new Vector2(0.5f), default, default, m, own, particle.Color);
            }
        }
    }

    protected override void Awake() => _sprite = Recipe.Picture == "" ? null : Stage.Art.Find(Recipe.Picture);

    protected override void OnEnable()
    {
        Clear();
        Play();
    }

    private void Move(float seconds)
    {
        var scale = Recipe.IsFollowing ? 1f : WorldUnit;
        var gravity = Recipe.Gravity * (scale * seconds);
        var kept = MathF.Exp(-Recipe.Drag * seconds);
        for (var i = 0; i < _count; i++)
        {
            ref var particle = ref _particles[i];
            particle.Age += seconds;
            if (particle.Age >= particle.Life)
            {
                // Replace the dead particle with the last one, because the order of particles doesn't matter.
                _particles[i--] = _particles[--_count];
                continue;
            }

            particle.Velocity = (particle.Velocity + gravity) * kept;
            particle.Position += particle.Velocity * seconds;
            particle.Turn += particle.Spin * seconds;
        }
    }

    private void LetOut(float seconds)
    {
        var left = Recipe.Length - _time;
        _time += seconds;
        _due += Recipe.Rate * (Recipe.IsLoop ? seconds : Math.Min(seconds, left));
        Emit((int)_due);
        _due -= (int)_due;
        if (_time < Recipe.Length)
        {
            return;
        }

        if (Recipe.IsLoop)
        {
            _time %= Recipe.Length;
            Emit(Recipe.Burst);
        }
        else
        {
            _isPlaying = false;
        }
    }

    private void Emit(int count)
    {
        if (!IsEmitting)
        {
            return;
        }

        for (; count > 0 && _count < _particles.Length; count--)
        {
            _particles[_count++] = New();
        }
    }

    private Particle New()
    {
        var (sin, cos) = MathF.SinCos(Recipe.Angle.Draw(Random) * Radians);
        var particle = new Particle
        {
            Position = Recipe.Area * new Vector2(Random.NextSingle() - 0.5f, Random.NextSingle() - 0.5f),
            Velocity = new Vector2(cos, sin) * Recipe.Speed.Draw(Random),
            Life = Math.Max(Recipe.Life.Draw(Random), 1e-3f),
            Size = Recipe.Size.Draw(Random),
            Turn = Recipe.Turn.Draw(Random),
            Spin = Recipe.Spin.Draw(Random),
            Color = Recipe.Colors[Random.Next(Recipe.Colors.Length)],
        };
        if (!Recipe.IsFollowing)
        {
            // From now on, the particle is in world coordinates, so it doesn't move with the node.
            var world = Matrix3x2.CreateScale(UnitSize) * Node.WorldMatrix;
            particle.Position = Vector2.Transform(particle.Position, world);
            particle.Velocity = Vector2.TransformNormal(particle.Velocity, world);
            particle.Size *= WorldUnit;
        }

        return particle;
    }

    private float WorldUnit => UnitSize * MathF.Abs(Node.WorldScale.Y);

    private struct Particle
    {
        public Vector2 Position;
        public Vector2 Velocity;
        public float Age;
        public float Life;
        public float Size;
        public float Turn;
        public float Spin;
        public Rgba Color;
    }
}
