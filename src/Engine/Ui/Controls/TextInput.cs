using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui.Controls;

/// <summary>A line of text that the player can edit. <see cref="Label"/> shows it.</summary>
public sealed class TextInput : Control, IDragged, IKeyboardTarget, IUpdated, IDrawn
{
    private const double BlinkSeconds = 0.5;
    private const float CaretWidth = 3f;

    private Label? _label;
    private Node? _hint;
    private int _caret;
    private int _mark;
    private string _textBefore = "";
    private double _blinkStart;
    private bool _isCaretShown;

    /// <summary>Raised with the new text after every change by the player.</summary>
    public event Action<string>? Changed;

    /// <summary>Raised when the player presses Enter, before <see cref="Ended"/>.</summary>
    public event Action<string>? Submitted;

    /// <summary>
    /// Raised when the player types or pastes characters that the input doesn't take, or for which it has no room.
    /// </summary>
    public event Action? Refused;

    /// <summary>Raised when the input loses the focus.</summary>
    public event Action<string>? Ended;

    /// <summary>Whether the player can change the text.</summary>
    public bool IsEditable { get; set; } = true;

    public int MaxLength { get; set; } = int.MaxValue;

    /// <summary>Returns whether the player can type a character.</summary>
    public Func<char, bool> Takes { get; set; } = static _ => true;

    public Rgba SelectionColor { get; set; } = new(90, 160, 255, 140);

    public bool IsFocused => HasNode && Node.Stage?.Keyboard.Focused == this;

    private bool HasSelection => _caret != _mark;

    public Label? Label
    {
        get => _label;
        set
        {
            _label = value;
            if (value != null)
            {
                // Show the player's text as it was typed, without interpreting tags.
                value.Style = value.Style with { IsRich = false, Wraps = false };
            }

            ShowHint();
        }
    }

    /// <summary>Node that is shown while the text is empty.</summary>
    public Node? Hint
    {
        get => _hint;
        set
        {
            _hint = value;
            ShowHint();
        }
    }

    public string Text
    {
        get => _label?.Text ?? "";
        set
        {
            if (_label != null)
            {
                _label.Text = Fitting(value ?? "", MaxLength);
                _caret = _mark = _label.Text.Length;
                _textBefore = _label.Text;
                ShowHint();
                MarkChanged();
            }
        }
    }

    /// <summary>Gives the input the focus, with the caret at the end of the text.</summary>
    public void Activate()
    {
        if (IsUsable && IsEditable && _label != null)
        {
            if (!IsFocused)
            {
                _textBefore = Text;
            }

            // The input may just have appeared. At its old place, another element could cover it, and it would lose the
            // focus again.
            Node.Rect?.RebuildLayoutAround();
            _caret = _mark = Text.Length;
            Stage.Keyboard.Focused = this;
            Blink();
        }
    }

    /// <summary>Selects the whole text, so that the next typed letter replaces it.</summary>
    public void SelectAll()
    {
        (_mark, _caret) = (0, Text.Length);
        Blink();
    }

    public void Deactivate()
    {
        if (IsFocused)
        {
            Stage.Keyboard.Focused = null;
        }
    }

    public override void PointerDown(in PointerEvent pointer)
    {
        base.PointerDown(pointer);
        if (!IsFocused)
        {
            Activate();
        }

        if (IsFocused)
        {
            MoveCaret(IndexAt(pointer.Position), Stage.Keyboard.IsShiftHeld);
        }
    }

    public bool AcceptsDrag(Vector2 movement) => IsFocused && Math.Abs(movement.X) >= Math.Abs(movement.Y);

    public void BeginDrag(in PointerEvent pointer) => MoveCaret(IndexAt(pointer.Start), select: false);

    public void Drag(in PointerEvent pointer) => MoveCaret(IndexAt(pointer.Position), select: true);

    public void EndDrag(in PointerEvent pointer)
    {
    }

    public void KeyPressed(Key key)
    {
        var keyboard = Stage.Keyboard;
        var text = Text;
        switch (key)
        {
            case Key.Enter:
                // First give up the focus, because a handler may ask the player to correct the text.
                Deactivate();
                Submitted?.Invoke(text);
                break;
            case Key.Escape:
                Undo();
                Deactivate();
                break;
            case Key.Tab:
                GoToNext(backwards: keyboard.IsShiftHeld);
                break;
            case Key.Backspace:
                Replace("", HasSelection ? _mark : Before(text, _caret));
                break;
            case Key.Delete:
                Replace("", HasSelection ? _mark : After(text, _caret));
                break;
            case Key.Left:
                MoveCaret(HasSelection && !keyboard.IsShiftHeld ? Math.Min(_caret, _mark) : Before(text, _caret), keyboard.IsShiftHeld);
                break;
            case Key.Right:
                MoveCaret(HasSelection && !keyboard.IsShiftHeld ? Math.Max(_caret, _mark) : After(text, _caret), keyboard.IsShiftHeld);
                break;
            case Key.Home:
                MoveCaret(0, keyboard.IsShiftHeld);
                break;
            case Key.End:
                MoveCaret(text.Length, keyboard.IsShiftHeld);
                break;
            case Key.A when keyboard.IsCommandHeld:
                SelectAll();
                break;
            case Key.C or Key.X when keyboard.IsCommandHeld && HasSelection:
                Stage.Clipboard.Text = text[Math.Min(_caret, _mark)..Math.Max(_caret, _mark)];
                if (key == Key.X)
                {
                    Replace("", _mark);
                }

                break;
            case Key.V when keyboard.IsCommandHeld:
                Insert(Stage.Clipboard.Text);
                break;
        }
    }

    public void Typed(char character)
    {
        Insert(character.ToString());
    }

    public void FocusLost()
    {
        _mark = _caret;
        _isCaretShown = false;
        MarkChanged();
        Ended?.Invoke(Text);
    }

    public void Update()
    {
        if (IsFocused && (!IsUsable || IsCovered()))
        {
            Deactivate();
        }

        var isShown = IsFocused && (Stage.Loop.Clock.RealTime - _blinkStart) % (BlinkSeconds * 2) < BlinkSeconds;
        if (isShown != _isCaretShown)
        {
            _isCaretShown = isShown;
            MarkChanged();
        }
    }

    public void Draw(DrawList list, in DrawScope scope)
    {
        if (!IsFocused || _label?.Placed is not { } placed)
        {
            return;
        }

        if (HasSelection)
        {
            var from = placed.CaretAt(Math.Min(_caret, _mark));
            Add(list, scope, from, placed.CaretAt(Math.Max(_caret, _mark)).X - from.X, placed.LineHeight, SelectionColor);
        }

        if (_isCaretShown)
        {
            Add(list, scope, placed.CaretAt(_caret), CaretWidth, placed.LineHeight, _label.Color);
        }
    }

    protected override void Awake()
    {
        base.Awake();
        Node.GetOrAdd<RectMask>();
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        if (Node.LastStage?.Keyboard is { } keyboard && keyboard.Focused == this)
        {
            keyboard.Focused = null;
        }
    }

    private static int Before(string text, int index) =>
        Math.Max(0, index - (index > 1 && char.IsSurrogatePair(text, index - 2) ? 2 : 1));

    private static int After(string text, int index) =>
        Math.Min(text.Length, index + (index + 1 < text.Length && char.IsSurrogatePair(text, index) ? 2 : 1));

    /// <summary>Cuts the text to a maximum number of characters, without splitting a surrogate pair.</summary>
    private static string Fitting(string text, int room)
    {
        if (text.Length <= room)
        {
            return text;
        }

        return text[..(room > 0 && char.IsHighSurrogate(text[room - 1]) ? room - 1 : Math.Max(room, 0))];
    }

    private void Add(DrawList list, in DrawScope scope, Vector2 foot, float width, float height, Rgba color)
    {
        var min = _label!.Node.Rect!.LocalBox.Min + foot;
        list.Add(
            null, min, min + new Vector2(width, height), Vector2.Zero, Vector2.Zero, _label.Node.WorldMatrix, scope, color);
    }

    private int IndexAt(Vector2 screen)
    {
        if (_label?.Placed is not { } placed)
        {
            return 0;
        }

        return placed.IndexAt(Canvas.ToLocal(_label.Node, screen) - _label.Node.Rect!.LocalBox.Min);
    }

    /// <summary>Replaces the selection with the part of the text that the input takes.</summary>
    private void Insert(string text)
    {
        text = string.Concat(text.Where(static character => !char.IsControl(character)));
        var taken = string.Concat(text.Where(Takes));
        var room = MaxLength - Text.Length + Math.Abs(_caret - _mark);
        if (taken.Length > 0)
        {
            Replace(taken, _mark);
        }

        if (IsEditable && (taken.Length < text.Length || taken.Length > room))
        {
            Refused?.Invoke();
        }
    }

    private void Replace(string typed, int mark)
    {
        var text = Text;
        var (from, to) = (Math.Min(_caret, mark), Math.Max(_caret, mark));
        typed = Fitting(typed, MaxLength - (text.Length - (to - from)));
        if (!IsEditable || _label == null || (from == to && typed.Length == 0))
        {
            return;
        }

        _label.Text = string.Concat(text.AsSpan(0, from), typed, text.AsSpan(to));
        _caret = _mark = from + typed.Length;
        ShowHint();
        Blink();
        Changed?.Invoke(Text);
    }

    /// <summary>Puts back the text from before the player began to type.</summary>
    private void Undo()
    {
        if (Text != _textBefore)
        {
            Text = _textBefore;
            Changed?.Invoke(Text);
        }
    }

    private void MoveCaret(int to, bool select)
    {
        _caret = to;
        if (!select)
        {
            _mark = to;
        }

        Blink();
    }

    /// <summary>Shows the caret at once, and moves the text so that the caret is inside the input.</summary>
    private void Blink()
    {
        _blinkStart = Stage.Loop.Clock.RealTime;
        _isCaretShown = true;
        MarkChanged();
        if (_label?.Placed is { } placed && _label.Node.Rect is { } rect)
        {
            var caret = placed.CaretAt(_caret).X + rect.LocalBox.Min.X + rect.Node.LocalPosition.X;
            var room = Node.Rect!.LocalBox;
            var margin = CaretWidth * 2f;
            var shift = Math.Max(room.Min.X + margin - caret, 0f) + Math.Min(room.Max.X - margin - caret, 0f);
            rect.Node.LocalPosition += new Vector2(shift, 0f);
        }
    }

    /// <summary>Moves the focus to the next usable input on the canvas. After the last one comes the first.</summary>
    private void GoToNext(bool backwards)
    {
        var fields = new List<TextInput>();
        Canvas.Of(Node)?.Node.GetAllInChildren(fields);
        fields.RemoveAll(field => field != this && (!field.IsUsable || !field.IsEditable || field.IsCovered()));
        var next = fields[(fields.IndexOf(this) + (backwards ? fields.Count - 1 : 1)) % fields.Count];
        if (next != this)
        {
            next.Activate();
        }
    }

    /// <summary>
    /// Whether another UI element catches touches at the centre of the input. If so, the input loses the focus.
    /// </summary>
    private bool IsCovered() => Node.Rect is { } rect && Canvas.Of(Node) is { } canvas &&
        Stage.Pointers.Top(canvas.WorldToScreen(rect.WorldBox.Center)) is { } top && !top.IsUnder(Node);

    private void ShowHint()
    {
        if (_hint != null)
        {
            _hint.ActiveSelf = Text.Length == 0;
        }
    }
}
