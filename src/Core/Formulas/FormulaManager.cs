using Kesh.Runtime;

namespace Kesh.Core.Formulas;

/// <summary>
/// Calculates the formulas of the content. They can contain numbers, names, + - * / and parentheses, and the functions
/// s (returns its argument unchanged), r (round), f (floor), c (ceiling) and abs. A name is a variable from the caller
/// or a path into the content.
/// </summary>
public sealed class FormulaManager
{
    private readonly Dictionary<string, Expression> _parsed = [];
    private IValueSource? _storage;

    public void SetStorage(IValueSource storage) => _storage = storage;

    /// <summary>
    /// Returns the formula's result, usually a number. If the formula only names a variable or record, that value is
    /// returned as it is.
    /// </summary>
    public object? Calc(string formula, IReadOnlyDictionary<string, object>? variables = null)
    {
        if (_storage is not { } storage)
        {
            return 0f;
        }

        if (!_parsed.TryGetValue(formula, out var expression))
        {
            _parsed[formula] = expression = FormulaParser.Parse(formula);
        }

        var result = expression.Evaluate(name => Find(name, storage, variables));
        Log.Info($"#formula# {formula} = {result}");
        return result;
    }

    /// <summary>Returns the result as a float, or 0 if the formula can't be calculated. Errors are logged.</summary>
    public float CalcAsFloat(string formula, IReadOnlyDictionary<string, object>? variables = null)
    {
        try
        {
            return Convert.ToSingle(Calc(formula, variables));
        }
        catch (Exception error)
        {
            Log.Error($"Formula Evaluate Error: {formula}\n{error.Message}");
            return 0f;
        }
    }

    private static object? Find(string name, IValueSource storage, IReadOnlyDictionary<string, object>? variables)
    {
        if (variables != null && variables.TryGetValue(name, out var variable))
        {
            return variable;
        }

        var value = name == "_" ? 0 : storage.ValueByPath(name, 0);
        Log.Info($"#formula# Parameter: {name} = {value}");
        return value;
    }
}
