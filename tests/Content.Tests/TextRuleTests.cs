using Kesh.Content.Compiler;
using Kesh.Content.Compiler.Rules;
using Kesh.Content.Compiler.Source;

namespace Kesh.Content.Tests;

public class TextRuleTests
{
    private const string Rewards = """
        {
          "honk": {"id": 1, "title": "Honk", "elements": [{"data": {"choice": "emoji", "emojiId": "honk"}}]},
          "frame": {"id": 2, "title": "Frame", "elements": [{"data": {"choice": "avatarFrame", "avatarFrameId": "frame"}}]}
        }
        """;

    [Theory]
    [InlineData("For reaching 370 spoons", null)]
    [InlineData("For a loud voice, or for reaching 370 spoons", null)]
    [InlineData("For 3 loud voices", null)]
    [InlineData("For reaching 400 spoons", "players get it at 370")]
    [InlineData("From the Winter Pass", null)]
    [InlineData("From the Winter Pass, with the Golden Spoon", "the Winter Pass doesn't give it with the Golden Spoon")]
    [InlineData("From the Spring Pass", "the Spring Pass doesn't give it without the Golden Spoon")]
    public void A_text_must_name_the_rating_or_the_pass_that_gives_an_emote(string text, string? problem) =>
        Expect(text, problem, new()
        {
            ["emoji"] = Text("honk", "description", text),
            ["bonuses"] = Rewards,
            ["leagues"] = """{"first": {"id": 1, "rating": 500, "ratingRewards": [{"rating": 370, "bonus": "honk"}]}}""",
            ["moneyTypes"] = """{"rating": {"id": 6, "code": 6, "title": {"en": "Spoons", "ru": "Ложки"}}}""",
            ["battlePassSettings"] = """{"premiumBankItem": "spoon"}""",
            ["mobileBankItems"] = """{"spoon": {"id": 1, "title": {"en": "Golden Spoon", "ru": "Золотая ложка"}}}""",
            ["battlePassSeason"] = """
                {
                  "winter": {"id": 1, "title": {"en": "Winter Pass", "ru": "Зимний"}, "stages": [{"bonus": "honk", "premiumBonus": "frame"}]},
                  "spring": {"id": 2, "title": {"en": "Spring Pass", "ru": "Весенний"}, "stages": [{"bonus": "frame", "premiumBonus": "honk"}]}
                }
                """,
        });

    [Theory]
    [InlineData("Win with the Watch Goose", """{"statisticId": "TAKE_CARD", "value": 1, "cardId": "goose"}""", null)]
    [InlineData("Win with the Watch Dog", """{"statisticId": "TAKE_CARD", "value": 1, "cardId": "goose"}""", "The Watch Goose")]
    [InlineData("Spend 300 pennies", """{"statisticId": "SPEND_MONEY", "value": 300, "objectId": "gold"}""", null)]
    [InlineData("Spend 300 sugar", """{"statisticId": "SPEND_MONEY", "value": 300, "objectId": "gold"}""", "Pennies")]
    [InlineData("Hit a castle from 3 lanes", """{"statisticId": "BREAK_LINES", "value": 1, "objectId": 3}""", null)]
    [InlineData("Hit a castle from 3 lanes", """{"statisticId": "BREAK_LINES", "value": 1, "objectId": 4}""", "doesn't say this number: 4")]
    public void The_text_of_a_task_must_name_what_it_is_about(string text, string target, string? problem) =>
        Expect(text, problem, new()
        {
            ["quests"] = Text("quest", "description", text, $"\"target\": {target}"),
            ["cards"] = """{"goose": {"id": 1, "title": {"en": "The Watch Goose", "ru": "Гусь"}}}""",
            ["moneyTypes"] = """{"gold": {"id": 2, "code": 2, "title": {"en": "Pennies", "ru": "Котелки"}}}""",
        });

    private static string Text(string name, string key, string text, string more = "\"ord\": 1") =>
        $$"""{"{{name}}": {"id": 1, "{{key}}": {"en": "{{text}}", "ru": "Русский"}, {{more}} } }""";

    /// <summary>
    /// Checks the texts in the files. Other faults of the files are ignored.
    /// </summary>
    private static void Expect(string text, string? problem, Dictionary<string, string> files)
    {
        var compiler = new ContentCompiler();
        var nodes = files.ToDictionary(file => file.Key, file => SourceReader.Read(file.Key, file.Value, compiler.Problems));
        var source = ContentSource.From(nodes, compiler.Problems);
        compiler.Compile(source);
        var found = new Problems();
        var storage = compiler.Load("en");
        TextRules.Check(storage, new RuleReport(new RecordTree(storage, source), source, found));
        Assert.Equal(problem == null ? 0 : 1, found.All.Count);
        Assert.All(found.All, fault => Assert.True(fault.Message.Contains(text) && fault.Message.Contains(problem!), fault.Message));
    }
}
