namespace Kesh.Core.Formulas;

/// <summary>A parsed formula. Numbers are doubles inside; the named functions work in single precision.</summary>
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

internal sealed record Operation(char Sign, Expression Left, Expression Right) : Expression
{
    public override object Evaluate(Func<string, object?> find)
    {
        var left = Number(Left.Evaluate(find));
        var right = Number(Right.Evaluate(find));
        return Sign switch
        {
            '+' => left + right,
            '-' => left - right,
            '*' => left * right,
            '/' => left / right,
            _ => throw new InvalidOperationException($"No operator {Sign}"),
        };
    }
}

internal sealed record Call(string Function, Expression Argument) : Expression
{
    // Carries a value that is just short of a half past it.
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
