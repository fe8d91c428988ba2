/*
 * Converts one authored value into the Amf value for one language. Pack looks first at whether the
 * field refers to other records and only then at the kind, while Key does the similar work for the
 * keys of maps. Id and Code resolve references through the ContentSource, and Text picks the
 * translation, compares it with the first language and hands asset paths to the AssetList.
 * Mistakes are added to Problems, and the methods return the written value or a substitute such as
 * 0 or an empty text, so that packing goes on.
 */
using System.Globalization;
using Kesh.Content.Compiler.Source;
using Kesh.Content.Records;
using Kesh.Core.Amf3;

namespace Kesh.Content.Compiler.Packing;

/// <summary>Converts single values, such as numbers, texts, dates and references to other records.</summary>
internal sealed class ValuePacker(ContentSource source, Problems problems, string language, AssetList assets)
{
    /// <summary>
    /// Whether the language is written in Latin letters, as its title shows. It can then share words with English.
    /// </summary>
    private readonly bool _isLatin = source["languages"].Records.Any(
        record => record.Value["language"]?.Text == language && record.Value["title"]?.Text.Any(char.IsAsciiLetter) == true);

    /// <summary>The flags of languages that players can't choose.</summary>
    private readonly HashSet<SourceNode?> _hiddenFlags =
        [.. source["languages"].Records.GroupBy(static record => record.Value["socIcon"])
            .Where(static flag => flag.All(static record => record.Value["isReady"]?.Flag != true)).Select(static flag => flag.Key)];

    /// <summary>
    /// The kind is passed separately because the items of a list or map have another kind than the
    /// field itself.
    /// </summary>
    public Amf Pack(SourceNode node, FieldSchema field, FieldKind kind)
    {
        // A target outranks the kind: a whole number that refers to a record is looked up and
        // skips CheckRange.
        if (field.Target != null && kind is not (FieldKind.Record or FieldKind.Union))
        {
            return field.TargetCode is null ? Id(node, field) : Code(node, field);
        }

        switch (kind)
        {
            case FieldKind.Int or FieldKind.Seconds or FieldKind.Minutes:
                // Both calls can report the same node: 2.5 in a field that starts at 3 is out of
                // range and also not whole. For a value that isn't a number, only Whole reports.
                CheckRange(node, field);
                return Whole(node, field);
            case FieldKind.Float:
                CheckRange(node, field);
                return Expect(node, field, SourceKind.Number, "a number") ? node.Number : 0d;
            case FieldKind.Flag:
                return Amf.Parse(Expect(node, field, SourceKind.Flag, "true or false") && node.Flag);
            case FieldKind.Date:
                return Date(node, field);
            case FieldKind.Enum:
                return Member(node, field);
            default:
                // Takes the kinds not listed above, such as the RawText of union tags.
                return Text(node, field);
        }
    }

    /// <summary>
    /// Returns the key of a map's entry. If the keys are ids, an author can write the name of a record instead.
    /// </summary>
    public string Key(SourceMember member, FieldSchema field)
    {
        // If the record "horn" has the id 12, the key "horn" becomes "12". Names are tried before
        // numbers, so a record that is named "12" wins over the one with that id.
        if (field.Target is { } target && field.TargetCode is null)
        {
            if (source[target].IdOf(member.Key) is { } id)
            {
                source[target].Name(id);
                return id.ToString(CultureInfo.InvariantCulture);
            }

            if (!int.TryParse(member.Key, CultureInfo.InvariantCulture, out var number) || !source[target].HasId(number))
            {
                problems.Add(member, NoRecord(target, member.Key));
            }
        }
        else if (field is { Target: { } coded, CodeIsText: true })
        {
            var codes = source[coded].Codes(field.TargetCode!, problems);
            // Text codes are compared exactly, including case, and record names aren't accepted in
            // their place.
            if (!codes.Exists(code => code.Text == member.Key))
            {
                problems.Add(member, NoCode(field, member.Key, codes));
            }
        }
        else if (field.KeyIsInt && !int.TryParse(member.Key, CultureInfo.InvariantCulture, out _))
        {
            problems.Add(member, $"The keys of \"{field.Key}\" are whole numbers");
        }

        // Only a resolved name is replaced. Other keys are returned as written, even after a
        // problem.
        return member.Key;
    }

    /// <summary>
    /// Resolves a reference by id. A text is taken as the name of a record, a number as the id
    /// itself.
    /// </summary>
    private Amf Id(SourceNode node, FieldSchema field)
    {
        var target = source[field.Target!];
        if (node.Kind == SourceKind.Text)
        {
            if (target.IdOf(node.Text) is { } id)
            {
                target.Name(id);
                return id;
            }

            problems.Add(node, NoRecord(field.Target!, node.Text));
            return 0;
        }

        var number = Whole(node, field);
        // In an optional field, 0 means no record and isn't looked up. Values that aren't numbers
        // were already reported by Whole, so testing the kind avoids a second message.
        if (node.Kind == SourceKind.Number && (field.Required || node.Number != 0) && !target.HasId((int)node.Number))
        {
            problems.Add(node, NoRecord(field.Target!, node.Describe()));
        }

        target.Name(number);
        return number;
    }

    /// <summary>
    /// Resolves a reference by the field that TargetCode names instead of by id. Text codes must be
    /// written out, while for numeric codes the author can also write the name of a record.
    /// </summary>
    private Amf Code(SourceNode node, FieldSchema field)
    {
        var target = source[field.Target!];
        var codes = target.Codes(field.TargetCode!, problems);
        if (field.CodeIsText)
        {
            if (!Expect(node, field, SourceKind.Text, "a text"))
            {
                return "";
            }

            // In an optional field, an empty text means no record, as 0 does for numeric codes.
            if ((field.Required || node.Text != "") && !codes.Exists(code => code.Text == node.Text))
            {
                problems.Add(node, NoCode(field, node.Text, codes));
            }

            return node.Text;
        }

        if (node.Kind == SourceKind.Text)
        {
            // If the record "horn" has the id 12 and the code 7, "horn" gives 7.
            if (target.CodeOf(node.Text, field.TargetCode!) is { Kind: SourceKind.Number } named)
            {
                return (int)named.Number;
            }

            problems.Add(node, NoRecord(field.Target!, node.Text));
            return 0;
        }

        if (node.Kind == SourceKind.Number && (field.Required || node.Number != 0) && !codes.Exists(code => code.Number == node.Number))
        {
            problems.Add(node, $"No record of {field.Target} has the {field.TargetCode} {node.Describe()}");
        }

        // Runs last so that it also reports values that are neither text nor number, which the
        // checks above let pass.
        return Whole(node, field);
    }

    /// <summary>
    /// The name can be a bare key or text or the result of Describe, so surrounding quotes are
    /// trimmed for the message.
    /// </summary>
    private string NoRecord(string target, string name) =>
        $"There is no {name.Trim('"')} in {target}{Problems.SuggestAmong(name, source[target].Names)}";

    /// <summary>
    /// Suggests only a similar code and doesn't list them all. For a code of nine letters, up to
    /// three changed letters count as similar.
    /// </summary>
    private static string NoCode(FieldSchema field, string code, List<SourceNode> codes) =>
        $"No record of {field.Target} has the {field.TargetCode} \"{code}\"{Problems.Suggest(code, codes.Select(static known => known.Text))}";

    private Amf Whole(SourceNode node, FieldSchema field)
    {
        if (!Expect(node, field, SourceKind.Number, "a whole number"))
        {
            return 0;
        }

        // Accepts 5.0 but not 5.5, and nothing beyond 2147483647 in either direction, so the cast
        // below neither cuts off digits nor overflows.
        if (node.Number % 1 != 0 || Math.Abs(node.Number) > int.MaxValue)
        {
            problems.Add(node, $"\"{field.Key}\" is a whole number, not {node.Describe()}");
            return 0;
        }

        return (int)node.Number;
    }

    /// <summary>
    /// Ignores values that aren't numbers, because Expect reports those. With the limits 1 and 5, a
    /// 7 gives "is 1 at least and 5 at most, not 7".
    /// </summary>
    private void CheckRange(SourceNode node, FieldSchema field)
    {
        if (node.Kind == SourceKind.Number && !field.Allows(node.Number))
        {
            problems.Add(node, $"\"{field.Key}\" is {RangeText.Of(field)}, not {node.Describe()}");
        }
    }

    /// <summary>Accepts Unix time or a date as text, in UTC.</summary>
    private Amf Date(SourceNode node, FieldSchema field)
    {
        if (node.Kind == SourceKind.Number)
        {
            return node.Number;
        }

        // Both flags are needed. With AssumeUniversal alone, the parsed date would be converted to
        // local time, and the packed seconds would depend on the time zone of the machine.
        const DateTimeStyles Utc = DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal;
        string[] forms = ["yyyy-MM-dd", "yyyy-MM-dd HH:mm", "yyyy-MM-dd HH:mm:ss"];
        if (DateTime.TryParseExact(node.Text, forms, CultureInfo.InvariantCulture, Utc, out var date))
        {
            // Gives seconds, the unit of Unix time: "1970-01-02" becomes 86400. A date without a
            // time means midnight.
            return (date - DateTime.UnixEpoch).TotalSeconds;
        }

        problems.Add(node, $"\"{field.Key}\" is a date such as \"2026-03-01 12:00\", not {node.Describe()}");
        return 0d;
    }

    private Amf Member(SourceNode node, FieldSchema field)
    {
        if (node.Kind != SourceKind.Text || !field.Members.Contains(node.Text))
        {
            var hint = node.Kind == SourceKind.Text ? Problems.Suggest(node.Text, field.Members) : "";
            problems.Add(node, $"\"{field.Key}\" is one of {string.Join(", ", field.Members)}, not {node.Describe()}{hint}");
        }
        else if (field.Required && node.Text == "None")
        {
            // None is a valid member in optional fields, so the test above lets it pass and a
            // required field has to refuse it here.
            problems.Add(node, $"\"{field.Key}\" must say which: None does nothing here");
        }

        // An enum is packed as the name of its member, not as a number.
        return node.Text;
    }

    /// <summary>
    /// Reads a text. A text for players must be an object such as { "en": …, "ru": … }, unless it contains no letters.
    /// </summary>
    private Amf Text(SourceNode node, FieldSchema field)
    {
        // From here on, text is the node whose words are packed, while node still tells whether
        // the author wrote a plain text or an object of languages.
        var text = node;
        if (node.Kind == SourceKind.Object)
        {
            foreach (var member in node.Members.Where(member => !source.KnownLanguages.Contains(member.Key)))
            {
                problems.Add(member, $"\"{member.Key}\" is no language of the game: {string.Join(", ", source.KnownLanguages)}");
            }

            // A missing translation, one that isn't a text and one of only whitespace are all
            // treated as lacking. The early return skips the checks below, which need a text.
            if (node[language] is not { Kind: SourceKind.Text } translated || string.IsNullOrWhiteSpace(translated.Text))
            {
                problems.Add(node, $"The text lacks the language \"{language}\"");
                return "";
            }

            text = translated;
            CheckPlaces(node);
        }
        else if (!Expect(node, field, SourceKind.Text, "a text"))
        {
            return "";
        }
        else if (field.Localized && node.Text.Any(char.IsLetter))
        {
            // A plain "+5%" passes because it has no letters and reads the same in all languages.
            // A text with letters is reported but still packed.
            problems.Add(node, $"Players read \"{field.Key}\": write {{ \"en\": …, \"ru\": … }}");
        }

        // Catches plain texts only, since an empty translation has already been refused above.
        if (field.Required && text.Text == "")
        {
            problems.Add(node, $"\"{field.Key}\" must not be empty");
        }

        // Only checks the form. The text itself is packed as written, not as Unix time like the
        // values of Date.
        if (field.DateForm is { } form && text.Text != ""
            && !DateTime.TryParseExact(text.Text, form, CultureInfo.InvariantCulture, DateTimeStyles.None, out _))
        {
            // The 31 can only be a day, so the example shows the order of day and month: the form
            // dd.MM.yyyy gives 31.03.2000.
            var example = new DateTime(2000, 3, 31, 12, 0, 0, DateTimeKind.Utc).ToString(form, CultureInfo.InvariantCulture);
            problems.Add(node, $"\"{field.Key}\" is a date of the form {form}, such as \"{example}\", not {node.Describe()}");
        }

        if (field.Asset != AssetKind.None && text.Text != "")
        {
            // A flag that only languages without isReady use is added as not shown. The AssetList
            // then still checks that it exists, but this use doesn't put it into Names.
            assets.Add(field.Asset, text, isShown: !_hiddenFlags.Contains(text));
        }

        // Only texts written per language get thousands separators. A plain text can be a path, a
        // code or a date, which must stay exactly as written.
        return node.Kind == SourceKind.Object ? TextPlaces.GroupThousands(text.Text, language) : text.Text;
    }

    /// <summary>
    /// Checks the braces of a text, and that a translation has the same placeholders and numbers as the English text
    /// and isn't just a copy of it.
    /// </summary>
    private void CheckPlaces(SourceNode node)
    {
        // Stands before the early return so that the braces of the first language are checked,
        // too.
        if (node[language] is { } text && !TextPlaces.AreWhole(text.Text))
        {
            problems.Add(text, "A brace stands alone here: the places that the game fills in are such as {0}");
        }

        var first = node[Languages.First];
        // There is nothing to compare if the first language is missing or is the one being packed.
        if (first is null || node[language] is not { } here || ReferenceEquals(first, here))
        {
            return;
        }

        // Compares sets, so a translation may reorder or repeat places: "{0} of {1}" fits "{1}:
        // {0}, {0}". Only the part before a colon or comma counts, so {0:N} is the place 0.
        var (wanted, there) = (TextPlaces.Of(first.Text), TextPlaces.Of(here.Text));
        if (!wanted.SetEquals(there))
        {
            problems.Add(here,
                $"The \"{language}\" text has the places {TextPlaces.Describe(there)}, the \"{Languages.First}\" one {TextPlaces.Describe(wanted)}");
        }

        // In a Latin language, "Bank" may stay the same, but "Open the gate" has three words and
        // is reported. In other languages, a single word is enough.
        if (here.Text == first.Text && (_isLatin ? TextPlaces.HasSentence(here.Text) : TextPlaces.HasWords(here.Text)))
        {
            problems.Add(here, $"The \"{language}\" text is the \"{Languages.First}\" one: translate it");
        }

        // Compare the numbers only if both texts contain digits, because a language may write its numbers as words.
        var (numbers, same) = (TextPlaces.NumbersOf(first.Text), TextPlaces.NumbersOf(here.Text));
        // Separators are removed before, so "1,500" and "1 500" both count as 1500. Order and
        // repetition don't matter here either.
        if (numbers.Count > 0 && same.Count > 0 && !numbers.SetEquals(same))
        {
            problems.Add(here, $"The \"{language}\" text says {string.Join(", ", same)}, the \"{Languages.First}\" one {string.Join(", ", numbers)}");
        }
    }

    /// <summary>
    /// Reports a value of the wrong kind and returns false, and the caller then supplies its own
    /// substitute. The words go into the message as they are, so they include the article, as in "a
    /// number".
    /// </summary>
    private bool Expect(SourceNode node, FieldSchema field, SourceKind kind, string words)
    {
        if (node.Kind == kind)
        {
            return true;
        }

        problems.Add(node, $"\"{field.Key}\" is {words}, not {node.Describe()}");
        return false;
    }
}
