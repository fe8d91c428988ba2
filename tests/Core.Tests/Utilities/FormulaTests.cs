/*
 * Evaluates formulas against a storage that the test class itself provides. The constructor
 * registers the instance, so paths such as cards.12.hp end in ValueByPath below, while level comes
 * from the dictionary passed along.
 */
using Kesh.Core.Formulas;
using Kesh.Testing;

namespace Kesh.Core.Utilities;

public sealed class FormulaTests : IValueSource
{
    private readonly FormulaManager _formulas = new();

    public FormulaTests() => _formulas.SetStorage(this);

    /// <summary>
    /// The first case is 100 * (1 + 2 / 4) = 150, so integers are divided as fractions. Halves
    /// round up, which takes r(-2.5) to -2, and R lifts even 3.49995 to 4.
    /// </summary>
    [Theory]
    [InlineData("cards.12.hp * (1 + level / 4)", 150f)]
    [InlineData("2 + 3 * -2 - 1", -5f)]
    [InlineData("r(2.5)", 3f)]
    [InlineData("R(3.49995)", 4f)]
    [InlineData("r(-2.5)", -2f)]
    [InlineData("f(-1.5) + c(1.2) + abs(-3)", 3f)]
    [InlineData("_ + nowhere", 0f)]
    public void A_formula_gives_the_expected_value(string formula, float expected) =>
        Assert.Equal(expected, _formulas.CalcAsFloat(formula, new Dictionary<string, object> { ["level"] = 2 }));

    /// <summary>
    /// Going one call deeper for each of the 50,000 terms could exhaust the stack.
    /// </summary>
    [Fact]
    public void A_long_formula_does_not_overflow_the_stack() =>
        Assert.Equal(50_000f, _formulas.CalcAsFloat(string.Join('+', Enumerable.Repeat("1*1", 50_000))));

    [Fact]
    public void A_formula_may_refer_to_a_record()
    {
        Assert.Same(this, _formulas.Calc("s(cards.12)"));
        Assert.Equal(0f, new FormulaManager().Calc("("));
    }

    [Theory]
    [InlineData("1 +")]
    [InlineData("(1")]
    [InlineData("1 2")]
    [InlineData("sin(1)")]
    [InlineData("cards.12 + 1")]
    public void A_broken_formula_is_logged_and_gives_zero(string formula)
    {
        using var log = new CapturedLog();
        Assert.Equal(0f, _formulas.CalcAsFloat(formula));
        Assert.Contains(log.Lines, line => line.StartsWith($"Formula Evaluate Error: {formula}\n"));
    }

    /// <summary>
    /// Unknown paths must give back the caller's default. The record itself isn't a number, which
    /// makes "cards.12 + 1" a broken formula.
    /// </summary>
    object? IValueSource.ValueByPath(string path, object? defaultValue) =>
        path switch { "cards.12.hp" => 100f, "cards.12" => this, _ => defaultValue };
}
