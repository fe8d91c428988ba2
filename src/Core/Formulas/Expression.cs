namespace Kesh.Core.Formulas;

/// <summary>
/// A parsed formula; see <see cref="FormulaManager"/> for its operators and functions. The operators calculate with
/// doubles. The functions, except s, calculate with floats.
/// </summary>
internal abstract record Expression
{
    public abstract object? Evaluate(Func<string, object?> find);

    protected static double Number(object? value) => Convert.ToDouble(value);
}

internal sealed record Constant(double Value) : Expression
{
    public override object Evaluate(Func<string, object?> find) => Value;
}

internal sealed record Name(string Text) : Expression
{
    public override object? Evaluate(Func<string, object?> find) => find(Text);
}

internal sealed record Negation(Expression Operand) : Expression
{
    public override object Evaluate(Func<string, object?> find) => -Number(Operand.Evaluate(find));
}

/// <summary>
/// Operators of the same precedence, evaluated from left to right. They are kept in a list, so that a long formula
/// doesn't need deep recursion.
/// </summary>
internal sealed record Chain(Expression First, IReadOnlyList<(char Sign, Expression Operand)> Rest) : Expression
{
    public override object Evaluate(Func<string, object?> find)
    {
        var value = Number(First.Evaluate(find));
        foreach (var (sign, expression) in Rest)
        {
            var operand = Number(expression.Evaluate(find));
            value = sign switch
            {
                '+' => value + operand,
                '-' => value - operand,
                '*' => value * operand,
                '/' => value / operand,
                _ => throw new InvalidOperationException($"No operator {sign}"),
            };
        }

        return value;
    }
}

internal sealed record Call(string Function, Expression Argument) : Expression
{
    // Added before rounding, so that 2.5 becomes 3 and not 2, even if the calculated value is slightly less.
    private const float RoundingHelp = 0.0001f;

    public override object? Evaluate(Func<string, object?> find)
    {
        var argument = Argument.Evaluate(find);
        if (Function == "s")
        {
            return argument;
        }

        var value = Convert.ToSingle(argument);
        var result = Function switch
        {
            "r" => MathF.Round(value + RoundingHelp),
            "f" => MathF.Floor(value),
            "c" => MathF.Ceiling(value),
            "abs" => MathF.Abs(value),
            _ => throw new FormatException($"There is no function {Function}"),
        };
        Runtime.Log.Info($"#formula# Function: {Function}({value}) = {result}");
        return result;
    }
}
