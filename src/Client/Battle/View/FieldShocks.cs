using System.Numerics;
using Kesh.Content.Facts;
using Kesh.Engine.Clips;
using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Shakes the ground, and shows the fall of a castle: the camera moves closer, and its pieces crash down one after
/// another.
/// </summary>
public sealed class FieldShocks(UnitViewServices services, BattleSettings settings) : Component
{
    /// <summary>
    /// How close the camera is to a falling castle, from its first tremble until the dust has settled.
    /// </summary>
    private static readonly Curve FallCloseness = Curve.Parse("0:0~out 0.5:1 1.3:1 1.9:0");

    /// <summary>
    /// Where the pieces of a castle hit the ground, relative to its foot and before scaling: one tower, the other
    /// tower, and the keep.
    /// </summary>
    private static readonly Vector2[] Crashes = [new(-1.6f, 0.2f), new(1.6f, 0.2f), new(0f, 0.1f)];

    private float _shake;
    private float _sinceFall = float.PositiveInfinity;

    /// <summary>Whether both castles fall. Then the camera doesn't move, so that players see both.</summary>
    private bool _areBothFalling;

    /// <summary>Whether a falling castle shows no effects, because the current part of the fight isn't shown.</summary>
    public bool IsUnseen { get; set; }

    private BattlegroundView Ground => services.Battleground;

    /// <summary>Shakes the ground a little, because a castle was hit. Several hits add up.</summary>
    public void HitCastle() => _shake = MathF.Min(1f, _shake + 0.5f);

    /// <param name="strength">0.5 is a hit castle. Weak shocks don't interrupt a stronger one.</param>
    public void Shake(float strength) => _shake = MathF.Max(_shake, strength);

    /// <summary>Moves the camera. Called in each displayed frame.</summary>
    public void Place()
    {
        _shake = MathF.Max(0f, _shake - (Stage.Loop.Clock.Delta * 3.5f));
        _sinceFall += Stage.Loop.Clock.Delta;
        Ground.View.Closeness = !_areBothFalling && _sinceFall < FallCloseness.Length ? FallCloseness.At(_sinceFall) : 0f;
        var time = (float)Stage.Loop.Clock.Time;
        Ground.View.Shake = new Vector2(MathF.Sin(time * 71f), MathF.Sin(time * 53f)) * (0.05f * _shake * _shake);
    }

    protected override void Awake()
    {
        foreach (var castle in (CastleView[])[Ground.NexusTop, Ground.NexusBottom])
        {
            castle.Fell += OnCastleFell;
            castle.Crashed += OnCastleCrashed;
        }
    }

    protected override void OnDestroy()
    {
        foreach (var castle in (CastleView[])[Ground.NexusTop, Ground.NexusBottom])
        {
            castle.Fell -= OnCastleFell;
            castle.Crashed -= OnCastleCrashed;
        }
    }

    private void OnCastleFell(CastleView castle)
    {
        (_areBothFalling, _sinceFall) = (_sinceFall == 0f, 0f);
        var height = castle == Ground.NexusTop ? Ground.Layout.FarFocus : Ground.Layout.NearFocus;
        Ground.View.Focus = castle.Node.LocalPosition + new Vector2(0f, height);
    }

    private void OnCastleCrashed(CastleView castle, int piece)
    {
        _shake = 1.6f;
        var at = castle.Node.LocalPosition + (castle.Node.LocalScale * Crashes[int.Min(piece, Crashes.Length - 1)]);
        ShowFx(settings.CastleDamageEffectPrefab, at, 1f);
        ShowFx(settings.DeathEffectFrontPrefab, at, 2.2f);
    }

    private void ShowFx(string path, Vector2 at, float size)
    {
        if (!IsUnseen && services.Templates.Fx(path) is { } template)
        {
            services.ShowFx(template, at, size);
        }
    }
}
