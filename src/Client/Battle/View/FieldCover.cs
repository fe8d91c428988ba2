using System.Numerics;
using Kesh.Client.Foundation.Scene;
using Kesh.Engine.Clips;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Dark tiles that cover the opponent's half of the field until the opponent's units appear. While the half is empty, a
/// lock is in its middle. The lock rattles and bursts, and the tiles open around it. Without a lock, a light runs over
/// the tiles instead, towards the middle.
/// </summary>
public sealed class FieldCover : Component, IUpdated
{
    /// <summary>Time in which the cover fades in, in seconds.</summary>
    private const float FadeSeconds = BattlegroundView.AreaSeconds;

    /// <summary>Time in which the lock bursts, and in which a single tile opens, in seconds.</summary>
    private const float TileSeconds = 0.1f;

    /// <summary>Size at which an opening tile has faded completely, relative to its normal size.</summary>
    private const float LastTileSize = 0.4f;

    /// <summary>Time that the light needs from the farthest tile to the middle, in seconds.</summary>
    private const float LightSeconds = 0.18f;

    /// <summary>World units in one drawing unit of the lock.</summary>
    private const float LockUnit = 0.014f;

    /// <summary>Size of the lock when it has burst, relative to its normal size.</summary>
    private const float BurstSize = 1.7f;

    // The lock crouches at the end. If the cover doesn't open then, because the fight has been cancelled, the lock
    // returns to its normal size.
    private static readonly Curve RattleAngle = Curve.Parse("0:0 0.05:10 0.11:-11 0.17:10 0.22:-4 0.26:0");
    private static readonly Curve RattleSize = Curve.Parse("0:1~out 0.05:1.12 0.22:1.12~out 0.31:0.82 0.45:0.82 0.65:1");

    /// <summary>Strength of the light on a tile, from the moment at which it arrives there.</summary>
    private static readonly Curve Light = Curve.Parse("0:0~out 0.05:1 0.14:0");

    private static readonly Rgba Dark = new(0x68, 0x50, 0xa8, 160);
    private static readonly Rgba Lit = new(0xbe, 0xac, 0xec, 160);

    private readonly List<(CellView Tile, CellView Cell, float Distance)> _tiles = [];
    private SpriteRenderer _lock = null!;

    /// <summary>Largest distance between a tile and the lock, in cells.</summary>
    private float _farthest;

    /// <summary>Game time at which the lock started to rattle; null if it is quiet.</summary>
    private double? _rattlesSince;

    /// <summary>Game time at which the cover started to open; null if it doesn't.</summary>
    private double? _opensSince;

    /// <summary>Time in which the cover opens, in seconds.</summary>
    private float _openSeconds;

    /// <summary>Size of the lock when the cover started to open, relative to its normal size.</summary>
    private float _sizeBeforeBurst;

    /// <summary>Whether the cover is visible, even if it is just appearing or opening.</summary>
    public bool IsShown => Node.ActiveSelf;

    /// <summary>Position of the lock.</summary>
    public Vector2 Middle
    {
        set => _lock.Node.LocalPosition = value;
    }

    /// <summary>Removes all tiles.</summary>
    public void Clear()
    {
        Node.DestroyAllChild();
        _tiles.Clear();
        _farthest = 0f;
        _lock = new Node("Lock", Node).Add(new SpriteRenderer
        {
            Sprite = Stage.Art.Find("battle/locked"), Layer = SortingLayer.CellsSelf, Order = 41,
        });
        Rest();
    }

    /// <summary>Adds a tile with the same corners as a cell of the field.</summary>
    /// <param name="cell">The cell below the tile.</param>
    /// <param name="distance">Distance between the tile and the lock, in cells. The nearest tiles open first.</param>
    public CellView AddTile(CellView cell, float distance)
    {
        var tile = new Node("Cell", Node).Add(new CellView
        {
            Corners = cell.Corners, Layer = SortingLayer.CellsSelf, Order = 40, Color = Dark, FillColor = Dark with { A = 255 },
        });
        _tiles.Add((tile, cell, distance));
        _farthest = MathF.Max(_farthest, distance);
        return tile;
    }

    /// <param name="hasLock">Whether the opponent's half is empty.</param>
    /// <param name="delay">Time until the cover starts to fade in, in seconds.</param>
    public void Show(bool hasLock, float delay = 0f)
    {
        if (_opensSince != null)
        {
            Hide();
        }

        _lock.Node.ActiveSelf = hasLock;
        Node.Fade(true, FadeSeconds, delay);
    }

    /// <summary>Removes the cover at once.</summary>
    public void Hide()
    {
        Node.Fade(false, seconds: 0f);
        Rest();
    }

    /// <summary>Lets the lock rattle or the light run, because the cover is about to open.</summary>
    public void Rattle() => _rattlesSince = Stage.Loop.Clock.Time;

    /// <param name="seconds">
    /// Time in which the tiles open one after another. If it is 0, they all open together, as fast as possible.
    /// </param>
    public void Open(float seconds)
    {
        if (_opensSince == null && IsShown)
        {
            _opensSince = Stage.Loop.Clock.Time;
            _openSeconds = MathF.Max(seconds, TileSeconds);
            _sizeBeforeBurst = _lock.Node.LocalScale.X / LockUnit;
        }
    }

    public void Update()
    {
        var now = Stage.Loop.Clock.Time;
        if (_opensSince is { } opensSince)
        {
            ShowOpening((float)(now - opensSince));
        }
        else if (_rattlesSince is { } rattlesSince)
        {
            ShowRattling((float)(now - rattlesSince));
        }
    }

    private void ShowOpening(float seconds)
    {
        if (seconds >= _openSeconds)
        {
            Hide();
            return;
        }

        var burst = MathF.Min(1f, seconds / TileSeconds);
        PoseLock(0f, float.Lerp(_sizeBeforeBurst, BurstSize, Ease.OutQuad.At(burst)));
        _lock.Opacity = 1f - Ease.InQuad.At(burst);
        foreach (var (tile, cell, distance) in _tiles)
        {
            var start = (_openSeconds - TileSeconds) * distance / _farthest;
            var share = Math.Clamp((seconds - start) / TileSeconds, 0f, 1f);
            if (share > 0f)
            {
                // A single tile has the shape of its cell. Before that, all tiles together are one dark area.
                (tile.Sprite, tile.FillPhase) = (cell.Sprite, 1f);
            }

            tile.Color = Dark;
            tile.Opacity = 1f - Ease.InQuad.At(share);
            tile.Node.LocalScale = new Vector2(float.Lerp(1f, LastTileSize, Ease.InQuad.At(share)));
        }
    }

    private void ShowRattling(float seconds)
    {
        if (seconds >= RattleSize.Length)
        {
            _rattlesSince = null;
        }

        PoseLock(RattleAngle.At(seconds), RattleSize.At(seconds));
        if (_lock.Node.ActiveSelf)
        {
            return;
        }

        foreach (var (tile, _, distance) in _tiles)
        {
            tile.Color = Rgba.Lerp(Dark, Lit, Light.At(seconds - (LightSeconds * (1f - (distance / _farthest)))));
        }
    }

    /// <summary>Returns the lock and all tiles to the state in which the cover appears.</summary>
    private void Rest()
    {
        (_rattlesSince, _opensSince) = (null, null);
        PoseLock(0f, 1f);
        _lock.Opacity = 1f;
        foreach (var (tile, _, _) in _tiles)
        {
            (tile.Sprite, tile.FillPhase, tile.Color, tile.Opacity) = (null, 0f, Dark, 1f);
            tile.Node.LocalScale = Vector2.One;
        }
    }

    /// <param name="size">Size of the lock, relative to its normal size.</param>
    private void PoseLock(float degrees, float size)
    {
        _lock.Node.LocalRotation = degrees;
        _lock.Node.LocalScale = new Vector2(size * LockUnit);
    }
}
