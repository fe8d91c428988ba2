using Kesh.Client.Ui.Roles;
using Kesh.Core.Events;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Views;

public sealed class TextReference : BaseReference<TextRole>
{
    private const int LongestValue = 64;

    /// <summary>Code of the phrase that is written into the text; empty if it has no phrase.</summary>
    public string Identificator { get; init; } = "";

    public required Label Text { get; init; }

    /// <summary>
    /// Whether the text may contain tags, for example for colours. If so, texts that players wrote must go through
    /// <see cref="PlayerText"/>.
    /// </summary>
    public bool IsRichText => Text.Style.IsRich;

    public bool SkipLocalization { get; init; }

    public string Value => Text.Text;

    public void SetText(string? value) => Text.Text = value ?? "";

    /// <summary>Shows a number or another value, usually without allocating a string.</summary>
    public void SetText<T>(T value)
        where T : struct, ISpanFormattable
    {
        Span<char> text = stackalloc char[LongestValue];
        if (value.TryFormat(text, out var length, default, null))
        {
            Text.SetText(text[..length]);
        }
        else
        {
            Text.Text = value.ToString(null, null);
        }
    }

    public void SetActive(bool active) => Text.Node.ActiveSelf = active;

    public void CopyUniversalLink() => Streams.Raise(EditorEvent.CopyTextLink, this);
}
