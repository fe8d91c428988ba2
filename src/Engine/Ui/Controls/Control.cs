using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui.Controls;

/// <summary>
/// A UI element that the player uses. It can be switched off, and its colour shows whether it is pressed.
/// </summary>
public abstract class Control : Component, IPressed, IHovered
{
    /// <summary>How much white is added to the control's picture while the mouse is over it, from 0 to 1.</summary>
    private const float Light = 0.12f;

    private static readonly Rgba Pressed = new(200, 200, 200);
    private static readonly Rgba Off = new(200, 200, 200, 128);

    private bool _interactable = true;
    private bool _isPressed;
    private bool _isLit;
    private Graphic? _face;
    private Sprite? _offPicture;
    private Sprite? _ownPicture;

    /// <summary>The control's own switch. See <see cref="IsUsable"/> for whether the control reacts.</summary>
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

    /// <summary>Whether the control runs and neither its own switch nor an alpha group has switched it off.</summary>
    public bool IsUsable => _interactable && IsRunning && AlphaGroup.AreInteractable(Node);

    /// <summary>
    /// The graphic whose colour shows the control's state. By default, that is the graphic on the control's own node.
    /// </summary>
    public Graphic? Face
    {
        get => _face;
        set
        {
            _face = value;
            ShowState();
        }
    }

    /// <summary>Picture for the face while the control is switched off. If null, the face only fades.</summary>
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
        // Only a face with a picture lights up under the mouse. A plain colour is usually a large area, such as the
        // shade behind a popup. A face that other code has already filled with a colour stays as it is, too.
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

    /// <summary>
    /// Shows the picture for a control that is switched off, or puts back the picture that other code set last.
    /// </summary>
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
