using System.Numerics;

namespace Kesh.Engine.Tree;

/// <content>The node's position, rotation and scale.</content>
public sealed partial class Node
{
    public Vector2 LocalPosition
    {
        get => _position;
        set
        {
            SetLocalPosition(value);
            Rect?.KeepLocalPosition();
        }
    }

    /// <summary>Rotation in degrees, counter-clockwise.</summary>
    public float LocalRotation
    {
        get => _rotation;
        set
        {
            if (_rotation != value)
            {
                _rotation = value;
                MarkMoved();
            }
        }
    }

    public Vector2 LocalScale
    {
        get => _scale;
        set
        {
            if (_scale != value)
            {
                _scale = value;
                MarkMoved();
            }
        }
    }

    /// <summary>Transforms the node's own coordinates to world coordinates.</summary>
    public Matrix3x2 WorldMatrix
    {
        get
        {
            if (_worldIsStale)
            {
                _world = Parent == null ? LocalMatrix : LocalMatrix * Parent.WorldMatrix;
                _worldIsStale = false;
            }

            return _world;
        }
    }

    public Matrix3x2 LocalMatrix
    {
        get
        {
            if (_rotation == 0f)
            {
                return new Matrix3x2(_scale.X, 0f, 0f, _scale.Y, _position.X, _position.Y);
            }

            var (sin, cos) = MathF.SinCos(_rotation * (MathF.PI / 180f));
            return new Matrix3x2(
                cos * _scale.X, sin * _scale.X, -sin * _scale.Y, cos * _scale.Y, _position.X, _position.Y);
        }
    }

    public Vector2 WorldPosition
    {
        get => new(WorldMatrix.M31, WorldMatrix.M32);
        set => LocalPosition = Parent == null ? value : Parent.ToLocal(value);
    }

    public float WorldRotation
    {
        get => _rotation + (Parent?.WorldRotation ?? 0f);
        set => LocalRotation = value - (Parent?.WorldRotation ?? 0f);
    }

    /// <summary>
    /// Product of the scales from the root to this node. Inexact if a rotated node is below one with different scales
    /// for width and height.
    /// </summary>
    public Vector2 WorldScale => Parent == null ? _scale : _scale * Parent.WorldScale;

    /// <summary>
    /// Converts a world position to the node's own coordinates. Returns (0, 0) if the node or one above it has a scale
    /// of 0.
    /// </summary>
    public Vector2 ToLocal(Vector2 world) =>
        Matrix3x2.Invert(WorldMatrix, out var inverse) ? Vector2.Transform(world, inverse) : Vector2.Zero;

    internal void SetLocalPosition(Vector2 value)
    {
        if (_position != value)
        {
            _position = value;
            MarkMoved();
        }
    }

    private void MarkMoved()
    {
        if (!_worldIsStale)
        {
            MarkStale();
        }

        MarkChanged();
    }

    private void MarkStale()
    {
        _worldIsStale = true;
        foreach (var child in _children)
        {
            if (!child._worldIsStale)
            {
                child.MarkStale();
            }
        }
    }
}
