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

    /// <summary>The pictures that are lit because the mouse is over the control.</summary>
    private readonly List<Image> _lit = [];
    private bool _interactable = true;
    private bool _isPressed;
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
    /// Whether the pointer has an effect on the control. If not, the control doesn't respond to it visibly, either.
    /// </summary>
    public virtual bool Reacts => IsUsable;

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
    }

    void IPressed.ShowPress(bool isPressed)
    {
        _isPressed = isPressed && Reacts;
        ShowState();
    }

    void IHovered.PointerEntered()
    {
        // Pictures that other code has already filled with a colour stay as they are.
        PutOutLight();
        if (Reacts)
        {
            FindPictures(_lit);
            _lit.RemoveAll(static picture => picture.FillPhase != 0f);
            _lit.ForEach(static picture => (picture.FillColor, picture.FillPhase) = (Rgba.White, Light));
        }
    }

    void IHovered.PointerLeft() => PutOutLight();

    /// <summary>
    /// Finds the pictures that light up under the mouse: the face or, if the control has none, all pictures inside it.
    /// A plain colour doesn't light up, because it is usually a large area, such as the shade behind a popup.
    /// </summary>
    public void FindPictures(List<Image> found)
    {
        if (_face is Image face)
        {
            if (face.Sprite != null)
            {
                found.Add(face);
            }

            return;
        }

        Node.GetAllInChildren(found);
        found.RemoveAll(picture => picture.Sprite == null || picture.Node.GetInParents<Control>() != this);
    }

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
        foreach (var picture in _lit)
        {
            if (picture.FillPhase == Light)
            {
                picture.FillPhase = 0f;
            }
        }

        _lit.Clear();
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
