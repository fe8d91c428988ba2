/*
 * Turns a formula text into an Expression tree by recursive descent. Sum reads its terms through
 * Product, and Product its operands through Factor, so * and / bind tighter than + and -. Factor
 * goes back to Sum for parentheses and function arguments. The methods share the position _at,
 * which only moves forward. Wrong syntax throws a FormatException, but names and functions are
 * only looked up when the tree is evaluated.
 */
using System.Globalization;

namespace Kesh.Core.Formulas;

internal ref struct FormulaParser
{
    /// <summary>
    /// Limits the Factor calls that are open at once. Signs, parentheses and function arguments
    /// nest, but a long sum doesn't. Without the limit, deep nesting could overflow the stack,
    /// which can't be caught.
    /// </summary>
    private const int MaxDepth = 100;

    private readonly ReadOnlySpan<char> _text;
    private int _at;
    private int _depth;

    private FormulaParser(ReadOnlySpan<char> text) => _text = text;

    public static Expression Parse(string formula)
    {
        var parser = new FormulaParser(formula);
        var expression = parser.Sum();
        // Rejects leftovers: in "2 3", Sum stops after the 2, and the 3 is reported at position 3.
        return parser.Peek() == '\0' ? expression : throw parser.Unexpected();
    }

    private Expression Sum()
    {
        var first = Product();
        List<(char, Expression)>? rest = null;
        while (Peek() is '+' or '-')
        {
            (rest ??= []).Add((_text[_at++], Product()));
        }

        // "8-3-2" becomes one Chain that starts with 8 and gives 3. A single term needs no Chain.
        return rest == null ? first : new Chain(first, rest);
    }

    private Expression Product()
    {
        var first = Factor();
        List<(char, Expression)>? rest = null;
        while (Peek() is '*' or '/')
        {
            (rest ??= []).Add((_text[_at++], Factor()));
        }

        return rest == null ? first : new Chain(first, rest);
    }

    private Expression Factor()
    {
        if (++_depth > MaxDepth)
        {
            throw new FormatException("The formula is nested too deeply");
        }

        var next = Peek();
        Expression factor;
        if (next is '-' or '+')
        {
            _at++;
            factor = next == '-' ? new Negation(Factor()) : Factor();
        }
        else if (next == '(')
        {
            _at++;
            factor = Sum();
            Expect(')');
        }
        else if (char.IsAsciiDigit(next) || next == '.')
        {
            // Word also takes letters, so "1e5" is 100000, but "2x" and "1.2.3" make double.Parse
            // throw a FormatException.
            factor = new Constant(double.Parse(Word(), CultureInfo.InvariantCulture));
        }
        else if (char.IsLetter(next) || next == '_')
        {
            factor = NameOrCall();
        }
        else
        {
            throw Unexpected();
        }

        _depth--;
        return factor;
    }

    private Expression NameOrCall()
    {
        var name = Word().ToString();
        if (Peek() != '(')
        {
            return new Name(name);
        }

        _at++;
        var argument = Sum();
        while (Peek() == ',')
        {
            // Skip all other arguments, because functions use only the first one.
            _at++;
            // The argument must have valid syntax, but its expression is dropped and so never
            // evaluated.
            Sum();
        }

        Expect(')');
        return new Call(name.ToLowerInvariant(), argument);
    }

    /// <summary>
    /// Reads a number, a name or a path with dots. A colon and an index select an element of a list: "buffs:2" is the
    /// third one.
    /// </summary>
    private ReadOnlySpan<char> Word()
    {
        var start = _at;
        while (_at < _text.Length && (char.IsLetterOrDigit(_text[_at]) || _text[_at] is '.' or '_' or ':'))
        {
            _at++;
        }

        return _text[start.._at];
    }

    private char Peek()
    {
        while (_at < _text.Length && char.IsWhiteSpace(_text[_at]))
        {
            _at++;
        }

        return _at < _text.Length ? _text[_at] : '\0';
    }

    private void Expect(char expected)
    {
        if (Peek() != expected)
        {
            throw Unexpected();
        }

        _at++;
    }

    /// <summary>
    /// Call this after Peek, so that _at is at the wrong character and not at a space before it.
    /// The reported position counts from 1.
    /// </summary>
    private readonly FormatException Unexpected() =>
        new(_at < _text.Length ? $"Unexpected '{_text[_at]}' at {_at + 1}" : "The formula ends too early");
}
