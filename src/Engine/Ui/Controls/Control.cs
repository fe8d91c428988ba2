using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui.Controls;

/// <summary>Something that the player uses with a finger: it can be switched off, and its face answers the press.</summary>
public abstract class Control : Component, IPressed, IHovered
{
    /// <summary>How far the face turns white under the mouse.</summary>
    private const float Light = 0.12f;

    private static readonly Rgba Pressed = new(200, 200, 200);
    private static readonly Rgba Off = new(200, 200, 200, 128);

    private bool _interactable = true;
    private bool _isPressed;
    private bool _isLit;
    private Graphic? _face;
    private Sprite? _offPicture;
    private Sprite? _ownPicture;

    /// <summary>Own switch; see <see cref="IsUsable"/> for whether the control answers.</summary>
    public bool Interactable
    {
        get => _interactable;
        set
        {
            if (_interactable != value)
            {
                _interactable = value;
                ShowState();
            }
        }
    }

    /// <summary>Switched on, and so are all alpha groups around it.</summary>
    public bool IsUsable => _interactable && IsRunning && AlphaGroup.AreInteractable(Node);

    /// <summary>Is tinted with the control's state; the picture on the control's own node unless set.</summary>
    public Graphic? Face
    {
        get => _face;
        set
        {
            _face = value;
            ShowState();
        }
    }

    /// <summary>The face's picture while the control is switched off; without one the face only fades.</summary>
    public Sprite? OffPicture
    {
        get => _offPicture;
        set
        {
            _offPicture = value;
            ShowState();
        }
    }

    public virtual void PointerDown(in PointerEvent pointer)
    {
        _isPressed = IsUsable;
        ShowState();
    }

    public virtual void PointerUp(in PointerEvent pointer)
    {
        _isPressed = false;
        ShowState();
    }

    void IHovered.PointerEntered()
    {
        // Plain colours are grounds and shades, and what has a fill already means something by it.
        if (IsUsable && _face is Image { Sprite: not null, FillPhase: 0f })
        {
            _isLit = true;
            (_face.FillColor, _face.FillPhase) = (Rgba.White, Light);
        }
    }

    void IHovered.PointerLeft() => PutOutLight();

    protected override void Awake()
    {
        _face ??= Node.Get<Graphic>();
        ShowState();
    }

    protected override void OnDisable()
    {
        _isPressed = false;
        PutOutLight();
        ShowState();
    }

    private void PutOutLight()
    {
        if (_isLit && _face is { FillPhase: Light })
        {
            _face.FillPhase = 0f;
        }

        _isLit = false;
    }

    private void ShowState()
    {
        var hasOffPicture = _offPicture != null && _face is Image;
        if (_face != null)
        {
            _face.Tint = !_interactable && !hasOffPicture ? Off : _interactable && _isPressed ? Pressed : Rgba.White;
        }

        if (hasOffPicture)
        {
            ShowOffPicture((Image)_face!);
        }
    }

    /// <summary>A picture that somebody else has set meanwhile stays.</summary>
    private void ShowOffPicture(Image face)
    {
        if (!_interactable && face.Sprite != _offPicture)
        {
            (_ownPicture, face.Sprite) = (face.Sprite, _offPicture);
        }
        else if (_interactable && face.Sprite == _offPicture)
        {
            face.Sprite = _ownPicture;
        }
    }
}
