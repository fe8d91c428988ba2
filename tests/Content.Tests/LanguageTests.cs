/*
 * Checks what the compiler demands of the languages a game offers: complete texts once a language
 * is ready, translations that differ from the English text and keep its numbers, and usable
 * language codes. Most tests pass JSON sources through Compile, which reads and compiles them with
 * one shared problem list, and then inspect that list. One test also writes the packed result to
 * disk and reads it back; the last one runs only the name rules.
 */
using Kesh.Content.Compiler;
using Kesh.Content.Compiler.Packing;
using Kesh.Content.Compiler.Rules;
using Kesh.Content.Compiler.Source;
using Kesh.Core.Amf3;

namespace Kesh.Content.Tests;

public sealed class LanguageTests : IDisposable
{
    private const string Languages = """
        {
          "english": {"id": 1, "title": "English", "language": "en", "isReady": true},
          "russian": {"id": 2, "title": "Русский", "language": "ru", "isReady": true, "socIcon": "icons/flag-ru"},
          "german": {"id": 3, "title": "Deutsch", "language": "de", "isReady": true, "socIcon": "icons/flag-de"}
        }
        """;

    /// <summary>
    /// xUnit creates a new instance for every test case, so each case has a folder of its own,
    /// which Dispose deletes with everything written into it.
    /// </summary>
    private readonly string _folder = Directory.CreateTempSubdirectory("kesh").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void A_new_language_needs_all_texts_and_the_first_missing_ones_are_listed_with_the_number_of_the_others()
    {
        var types = Enumerable.Range(1, 60).Select(static id => $"\"type{id}\": {{ \"id\": {id}, \"title\": {{ \"en\": \"Bird\", \"ru\": \"Птица\" }} }}");
        var compiler = Compile(new() { ["languages"] = Languages, ["cardTypes"] = $"{{ {string.Join(",\n", types)} }}" });
        Assert.Equal(60, compiler.Problems.All.Count(static problem => problem.Message == "The text lacks the language \"de\""));
        // All has the 60 separate problems, while Shorten keeps the first 5 of those with the same
        // message and adds the number of the rest: 60 - 5 = 55.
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
        // Only messages about differing texts start with this prefix, so problems of other kinds
        // don't disturb the comparison.
        var found = compiler.Problems.All.Select(static problem => problem.Message).Where(static text => text.StartsWith("The \""));
        Assert.Equal(message == null ? [] : [message], found);
    }

    [Fact]
    public void The_game_lacks_a_language_that_is_not_ready_and_builds_without_its_texts_and_its_flag()
    {
        // The replaced text includes the code "de", so only German stops being ready. "beast" has
        // no German title and must still cause no problem.
        var compiler = Compile(new()
        {
            ["languages"] = Languages.Replace("\"de\", \"isReady\": true", "\"de\", \"isReady\": false"),
            ["cardTypes"] = """
                {
                  "bird": {"id": 1, "title": {"en": "Bird", "ru": "Птица", "de": "Vogel"} },
                  "beast": {"id": 2, "title": {"en": "Beast", "ru": "Зверь"} }
                }
                """,
        });
        Assert.DoesNotContain(compiler.Problems.All, static problem => problem.Message.Contains("\"de\""));
        // English has no "socIcon" and the German flag is left out, so one picture remains.
        Assert.Equal(["picture icons/flag-ru"], compiler.Assets.Names);
        PackageWriter.Write(_folder, compiler.Packed);
        // GetFiles doesn't look into subfolders, so the files under Storage are not in this list.
        Assert.Equal(["config_en.amf", "config_ru.amf"], Directory.GetFiles(_folder).Select(Path.GetFileName).Order());
        Assert.Equal(["en", "ru"], Amf.Decode(File.ReadAllBytes(Path.Combine(_folder, "Storage/shr/a/en/languages.amf"))).Content.Keys);
    }

    [Theory]
    [InlineData("\"en\", \"isReady\": true", "\"en\", \"isReady\": false", "The game asks for the ready language \"en\": it must be here")]
    [InlineData("\"de\"", "\"de-at\"", "The game can't load the language \"de-at\": use a code of letters only, such as \"pt\"")]
    public void English_must_be_ready_and_codes_have_only_letters(string before, string after, string message)
    {
        // The unchanged languages must pass first; this proves that the single problem below comes
        // from the replacement.
        Assert.Empty(Check(Languages));
        Assert.Equal(message, Assert.Single(Check(Languages.Replace(before, after))).Message);

        static List<Problem> Check(string languages) => EconomyRuleTests.Check(new() { ["languages"] = languages }, NameRules.Check);
    }

    private static ContentCompiler Compile(Dictionary<string, string> files)
    {
        var compiler = new ContentCompiler();
        // Reading reports into the compiler's own problem list, so syntax and rule problems end up
        // together.
        var nodes = files.ToDictionary(file => file.Key, file => SourceReader.Read(file.Key, file.Value, compiler.Problems));
        compiler.Compile(ContentSource.From(nodes, compiler.Problems));
        return compiler;
    }
}
