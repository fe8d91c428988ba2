using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui.Controls;

/// <summary>A line of text that the player can edit. <see cref="Label"/> shows it.</summary>
public sealed class TextInput : Control, IDragged, IKeyboardTarget, IUpdated, IDrawn
{
    private const double BlinkSeconds = 0.5;
    private const float CaretWidth = 3f;

    /// <summary>Maximum time between the clicks of a double click, in seconds.</summary>
    private const double DoubleClickSeconds = 0.5;

    /// <summary>Maximum distance between the clicks of a double click, in points.</summary>
    private const float DoubleClickDistance = 10f;

    private Label? _label;
    private Node? _hint;
    private int _caret;

    /// <summary>The end of the selection that stays when the caret moves.</summary>
    private int _mark;

    /// <summary>
    /// What the current press has selected. It stays selected when the player drags: an empty part after a single
    /// click, a word after a double click, and everything after a third one.
    /// </summary>
    private (int Start, int End) _pressed;
    private int _clicks;
    private double _clickTime = double.NegativeInfinity;
    private Vector2 _clickPlace;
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
                PutCaret(_label.Text.Length);
                _textBefore = _label.Text;
                ShowHint();
                MarkChanged();
            }
        }
    }

    /// <summary>Gives the input the focus, with the caret at the end of the text.</summary>
    public void Activate()
    {
        if (TryFocus())
        {
            MoveCaret(Text.Length, select: false);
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
        CountClick(pointer.Position);
        if (IsFocused || TryFocus())
        {
            _pressed = Stage.Keyboard.IsShiftHeld ? (_mark, _mark) : PartAt(pointer.Position);
            SelectTo(pointer.Position);
        }
    }

    public bool AcceptsDrag(Vector2 movement) => IsFocused && Math.Abs(movement.X) >= Math.Abs(movement.Y);

    public void BeginDrag(in PointerEvent pointer)
    {
    }

    public void Drag(in PointerEvent pointer)
    {
        if (IsFocused)
        {
            SelectTo(pointer.Position);
        }
    }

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
                Replace("", HasSelection ? _mark : FindBefore(text));
                break;
            case Key.Delete:
                Replace("", HasSelection ? _mark : FindAfter(text));
                break;
            case Key.Left:
                MoveCaret(LeavesSelection() ? Math.Min(_caret, _mark) : FindBefore(text), keyboard.IsShiftHeld);
                break;
            case Key.Right:
                MoveCaret(LeavesSelection() ? Math.Max(_caret, _mark) : FindAfter(text), keyboard.IsShiftHeld);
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

        bool LeavesSelection() => HasSelection && keyboard is { IsShiftHeld: false, IsWordKeyHeld: false, IsLineKeyHeld: false };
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

    /// <summary>Cuts the text to a maximum number of characters, without splitting a letter.</summary>
    private static string Fitting(string text, int room) =>
        text.Length <= room ? text : text[..TextSteps.LetterAt(text, Math.Max(room, 0))];

    private void Add(DrawList list, in DrawScope scope, Vector2 foot, float width, float height, Rgba color)
    {
        var min = _label!.Node.Rect!.LocalBox.Min + foot;
        list.Add(
            null, min, min + new Vector2(width, height), Vector2.Zero, Vector2.Zero, _label.Node.WorldMatrix, scope, color);
    }

    /// <summary>Takes the focus if the player can type here. The caret stays where it is.</summary>
    private bool TryFocus()
    {
        if (!IsUsable || !IsEditable || _label == null)
        {
            return false;
        }

        if (!IsFocused)
        {
            _textBefore = Text;
        }

        // The input may just have appeared. At its old place, another element could cover it, and it would lose the
        // focus again.
        Node.Rect?.RebuildLayoutAround();
        Stage.Keyboard.Focused = this;
        return true;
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

    private void CountClick(Vector2 screen)
    {
        var now = Stage.Loop.Clock.RealTime;
        var continues = now - _clickTime <= DoubleClickSeconds && (screen - _clickPlace).Length() <= DoubleClickDistance * Stage.PixelsPerPoint;
        (_clicks, _clickTime, _clickPlace) = (continues ? _clicks + 1 : 1, now, screen);
    }

    /// <summary>Returns what a click selects at a position.</summary>
    private (int Start, int End) PartAt(Vector2 screen)
    {
        var text = Text;
        if (_clicks > 2 || _label?.Placed is not { } placed)
        {
            return (0, text.Length);
        }

        var point = Canvas.ToLocal(_label.Node, screen) - _label.Node.Rect!.LocalBox.Min;
        var nearest = TextSteps.LetterAt(text, placed.IndexAt(point));
        var letter = point.X < placed.CaretAt(nearest).X ? TextSteps.LetterBefore(text, nearest) : nearest;
        return _clicks > 1 ? TextSteps.WordAt(text, letter) : (nearest, nearest);
    }

    /// <summary>Selects from what the press has selected up to a position.</summary>
    private void SelectTo(Vector2 screen)
    {
        var (start, end) = PartAt(screen);
        (_mark, _caret) = start < _pressed.Start ? (_pressed.End, start) : (_pressed.Start, Math.Max(end, _pressed.End));
        Blink();
    }

    /// <summary>Returns where the Left key leads, or up to where Backspace deletes.</summary>
    private int FindBefore(string text) => Stage.Keyboard switch
    {
        { IsLineKeyHeld: true } => 0,
        { IsWordKeyHeld: true } => TextSteps.WordBefore(text, _caret),
        _ => TextSteps.LetterBefore(text, _caret),
    };

    /// <summary>Returns where the Right key leads, or up to where Delete deletes.</summary>
    private int FindAfter(string text) => Stage.Keyboard switch
    {
        { IsLineKeyHeld: true } => text.Length,
        { IsWordKeyHeld: true } => TextSteps.WordAfter(text, _caret),
        _ => TextSteps.LetterAfter(text, _caret),
    };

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
        PutCaret(from + typed.Length);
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
        if (select)
        {
            _caret = to;
        }
        else
        {
            PutCaret(to);
        }

        Blink();
    }

    /// <summary>Moves the caret and ends the selection, even if the player is just dragging it.</summary>
    private void PutCaret(int to)
    {
        _caret = _mark = to;
        _pressed = (to, to);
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
