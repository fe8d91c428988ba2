using Kesh.Client.Ui.Roles;
using Kesh.Core.Events;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Views;

public sealed class TextReference : BaseReference<TextRole>
{
    private const int LongestValue = 64;

    /// <summary>The phrase that localising writes into the text; none leaves it to the code.</summary>
    public string Identificator { get; init; } = "";

    public required Label Text { get; init; }

    /// <summary>Reads tags such as colours. Texts that players wrote go there only through <see cref="PlayerText"/>.</summary>
    public bool IsRichText => Text.Style.IsRich;

    public bool SkipLocalization { get; init; }

    public string Value => Text.Text;

    public void SetText(string? value) => Text.Text = value ?? "";

    /// <summary>Numbers and the like, without making a string of them.</summary>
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
