/*
 * Turns a text into a flat run of items, each a character or a picture with its font, colour,
 * scale, rise and advance. Parse walks the text once and passes the tags that TextTag recognises
 * to Apply, which updates the current look; what remains becomes items in that look. The open tags
 * live in a field that both methods use and Parse clears first, so a parser can serve one text
 * after another, but not two at once.
 */
using System.Text;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Text;

/// <summary>Splits a text with tags into items. Reusing a parser saves allocations.</summary>
internal sealed class TextParser(Typesetter typesetter)
{
    private readonly List<(TagKind Kind, Look Before)> _open = [];

    /// <summary>
    /// Height of pictures as a share of the font size. For comparison, capital letters have about 0.7.
    /// </summary>
    public const float IconHeight = 1.1f;

    /// <summary>
    /// Only the first `count` items belong to this text; later ones may be left from an earlier
    /// call. Pass an array with at least one element, because it grows by doubling.
    /// </summary>
    public void Parse(ReadOnlySpan<char> text, in TextStyle style, ref TextItem[] items, out int count)
    {
        _open.Clear();
        count = 0;
        var font = typesetter.Fonts.Get(style.Font);
        var look = new Look(null, false, 1f, 0f);
        for (var at = 0; at < text.Length;)
        {
            var start = at;
            Sprite? icon = null;
            int character = text[at];
            if (style.IsRich && character == '<' && TextTag.TryRead(text[at..], out var tag))
            {
                if (tag.Kind == TagKind.Sprite)
                {
                    icon = typesetter.FindIcon(tag.Name);
                }

                // If the picture is missing or Apply refuses the tag, `at` stays put, so the "<"
                // and what follows are read below as plain characters.
                if (icon != null || Apply(tag, ref look))
                {
                    at += tag.Length;
                    if (icon == null)
                    {
                        continue;
                    }

                    character = 0;
                }
            }

            if (at == start)
            {
                // A surrogate pair becomes one item but advances `at` by 2, so item indexes can
                // differ from text indexes; Source keeps the latter.
                Rune.DecodeFromUtf16(text[at..], out var rune, out var used);
                character = rune.Value;
                at += used;
                if (character == '\r')
                {
                    continue;
                }
            }

            if (count == items.Length)
            {
                Array.Resize(ref items, count * 2);
            }

            var cut = look.IsBold ? font.Bold : font;
            if (count > 0 && icon == null)
            {
                ref var before = ref items[count - 1];
                if (before.Icon == null && before.Font == cut && before.Scale == look.Scale && !before.IsSpace)
                {
                    // Kerning depends on the next character, so it is added to the previous item's
                    // advance afterwards.
                    before.Advance += look.Scale * cut.Kern(before.Character, character);
                }
            }

            items[count++] = new TextItem
            {
                Character = character,
                Font = cut,
                Icon = icon,
                Color = look.Color,
                Scale = look.Scale,
                Rise = look.Rise,
                Advance = look.Scale * AdvanceOf(character, icon, cut),
                Source = start,
            };
        }
    }

    private static float AdvanceOf(int character, Sprite? icon, Font font)
    {
        if (icon != null)
        {
            // Keeps the picture's proportions: 64 by 32 gives 1.1 * 64 / 32 = 2.2 font sizes. The
            // lower limit prevents division by zero.
            return IconHeight * icon.Size.X / Math.Max(icon.Size.Y, 1e-3f);
        }

        return character switch
        {
            '\n' => 0f,
            '\t' => 4f * font.Advance(' '),
            _ => font.Advance(character),
        };
    }

    /// <summary>
    /// Applies a tag. Returns false if the tag has to be shown as text, because it closes a tag that isn't open or
    /// names a missing picture.
    /// </summary>
    private bool Apply(in TextTag tag, ref Look look)
    {
        if (tag.Kind == TagKind.Sprite)
        {
            return false;
        }

        if (!tag.Closes)
        {
            _open.Add((tag.Kind, look));
            // Values replace each other instead of multiplying: 50% inside 200% gives 0.5, not 1.
            look = tag.Kind switch
            {
                TagKind.Color => look with { Color = tag.Color },
                TagKind.Bold => look with { IsBold = true },
                TagKind.Size => look with { Scale = tag.Number },
                _ => look with { Rise = tag.Number },
            };
            return true;
        }

        // Searches backwards to close the innermost tag of this kind. In `<b><color=red></b>`, it
        // passes over the colour, ends bold and keeps red.
        for (var i = _open.Count - 1; i >= 0; i--)
        {
            var (kind, before) = _open[i];
            if (kind != tag.Kind)
            {
                continue;
            }

            // Tags may overlap, so restore only what the closed tag has changed.
            look = kind switch
            {
                TagKind.Color => look with { Color = before.Color },
                TagKind.Bold => look with { IsBold = before.IsBold },
                TagKind.Size => look with { Scale = before.Scale },
                _ => look with { Rise = before.Rise },
            };
            _open.RemoveAt(i);
            return true;
        }

        return false;
    }

    private readonly record struct Look(Rgba? Color, bool IsBold, float Scale, float Rise);
}
