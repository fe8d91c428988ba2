using System.Numerics;
using Kesh.Engine.Input;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui.Controls;

/// <summary>
/// Lets the player choose one of several texts. A click opens the list, and the next click closes it.
/// </summary>
public sealed class Dropdown : Control, IClicked
{
    private readonly List<string> _options = [];
    private readonly List<Node> _rows = [];
    private Node? _list;
    private Node? _curtain;
    private Vector2 _place;
    private int _value;

    /// <summary>Raised with the index of the new choice.</summary>
    public event Action<int>? Changed;

    public IReadOnlyList<string> Options => _options;

    /// <summary>Label that shows the current choice.</summary>
    public Label? Caption { get; set; }

    /// <summary>Node that is shown while the player chooses.</summary>
    public Node? List
    {
        get => _list;
        set
        {
            _list = value;
            if (value != null)
            {
                value.ActiveSelf = false;
            }
        }
    }

    /// <summary>Parent of the rows, usually with a column layout. If null, the list itself is their parent.</summary>
    public Node? Rows { get; set; }

    /// <summary>Template for a row. It needs a button and a label, each on its root or below.</summary>
    public Template? Row { get; set; }

    public bool IsOpen => _list is { ActiveSelf: true };

    /// <summary>Index of the current choice.</summary>
    public int Value
    {
        get => _value;
        set
        {
            if (Take(value))
            {
                Changed?.Invoke(_value);
            }
        }
    }

    public void SetOptions(IEnumerable<string> options)
    {
        Close();
        _options.Clear();
        _options.AddRange(options);
        Take(_value);
    }

    public void SetWithoutNotify(int value) => Take(value);

    public void Open()
    {
        if (_list == null || Row == null || IsOpen || !IsUsable)
        {
            return;
        }

        // Cover everything behind the list, so that a click beside the list only closes it.
        var canvas = Canvas.Of(Node)?.Node ?? Stage.Root;
        _curtain = UiRect.Create("Curtain", canvas).Stretch().Node;
        _curtain.Add(new TouchArea());
        _curtain.Add(new Canvas { Order = short.MaxValue - 1 });
        _curtain.Add(new Button()).Clicked += Close;
        _list.GetOrAdd<Canvas>().Order = short.MaxValue;
        for (var i = 0; i < _options.Count; i++)
        {
            var choice = i;
            var row = Row.Create(Rows ?? _list);
            _rows.Add(row);
            if (row.GetInChildren<Label>() is { } label)
            {
                label.Text = _options[i];
            }

            if (row.GetInChildren<Button>() is { } button)
            {
                button.Clicked += () => Choose(choice);
            }
        }

        _list.ActiveSelf = true;
        StayOn(canvas);
    }

    public void Close()
    {
        if (!IsOpen)
        {
            return;
        }

        _list!.ActiveSelf = false;
        if (_list.Rect is { } rect)
        {
            rect.AnchoredPosition = _place;
        }

        _curtain?.Destroy();
        _curtain = null;
        foreach (var row in _rows)
        {
            row.Destroy();
        }

        _rows.Clear();
    }

    void IClicked.Clicked(in PointerEvent pointer)
    {
        if (IsOpen)
        {
            Close();
        }
        else
        {
            Open();
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        Close();
    }

    /// <summary>Moves the list up if it would extend beyond the bottom of the window.</summary>
    private void StayOn(Node canvas)
    {
        if (_list!.Rect is { } rect && canvas.Rect is { } whole)
        {
            _place = rect.AnchoredPosition;
            rect.RebuildLayout();
            var missing = whole.WorldBox.Min.Y - rect.WorldBox.Min.Y;
            if (missing > 0f)
            {
                _list.WorldPosition += new Vector2(0f, missing);
            }
        }
    }

    private void Choose(int index)
    {
        Close();
        Value = index;
    }

    private bool Take(int value)
    {
        value = Math.Clamp(value, 0, Math.Max(_options.Count - 1, 0));
        var isNew = _value != value;
        _value = value;
        if (Caption != null)
        {
            Caption.Text = value < _options.Count ? _options[value] : "";
        }

        return isNew;
    }
}
