using Kesh.Content.Compiler;
using Kesh.Content.Compiler.Source;

namespace Kesh.Content.Tests;

public class LanguageTests
{
    private const string Languages = """
        {"english": {"id": 1, "title": "English", "language": "en"}, "german": {"id": 3, "title": "Deutsch", "language": "de"}}
        """;

    [Fact]
    public void A_new_language_needs_all_texts_and_the_first_missing_ones_are_listed_with_the_number_of_the_others()
    {
        var types = Enumerable.Range(1, 60).Select(static id => $"\"type{id}\": {{ \"id\": {id}, \"title\": {{ \"en\": \"Bird\", \"ru\": \"Птица\" }} }}");
        var compiler = Compile(new() { ["languages"] = Languages, ["cardTypes"] = $"{{ {string.Join(",\n", types)} }}" });
        Assert.Equal(60, compiler.Problems.All.Count(static problem => problem.Message == "The text lacks the language \"de\""));
        var missing = compiler.Problems.Shorten().Where(static problem => problem.Message.Contains("lacks the language")).ToList();
        Assert.Equal([1, 2, 3, 4, 5], missing.Select(static problem => problem.Line));
        Assert.All(missing, static problem => Assert.Equal("The text lacks the language \"de\" (and 55 more like these)", problem.Message));
    }

    /// <summary>Russian shares no words with English, but German does, such as "Bank".</summary>
    [Theory]
    [InlineData("Bank", "Банк", "Bank", null)]
    [InlineData("The geese are here", "Гуси здесь", "The geese are here", "The \"de\" text is the \"en\" one: translate it")]
    [InlineData("Bank", "Bank", "Bank", "The \"ru\" text is the \"en\" one: translate it")]
    [InlineData("3 geese", "3 гуся", "4 Gänse", "The \"de\" text says 4, the \"en\" one 3")]
    public void Texts_in_a_new_language_are_compared_with_the_English_ones(string english, string russian, string german, string? message)
    {
        var compiler = Compile(new()
        {
            ["languages"] = Languages,
            ["cardTypes"] = $$"""{"bird": {"id": 1, "title": {"en": "{{english}}", "ru": "{{russian}}", "de": "{{german}}"} } }""",
        });
        var found = compiler.Problems.All.Select(static problem => problem.Message).Where(static text => text.StartsWith("The \""));
        Assert.Equal(message == null ? [] : [message], found);
    }

    private static ContentCompiler Compile(Dictionary<string, string> files)
    {
        var compiler = new ContentCompiler();
        var nodes = files.ToDictionary(file => file.Key, file => SourceReader.Read(file.Key, file.Value, compiler.Problems));
        compiler.Compile(ContentSource.From(nodes, compiler.Problems));
        return compiler;
    }
}
