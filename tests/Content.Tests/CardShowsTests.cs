/*
 * Checks how CardShows.json gets from the author's text to the facts that the game loads. Compile
 * writes the text into the temporary _folder, builds a few cards, talents and buffs in memory, and
 * has names checked against these and asset paths against the files on the disk. Tests that look
 * for mistakes read the problems; the others call Write, which puts the packed facts into the same
 * folder, and look at the result. One test goes without Compile and gives ShowRules.Check a text
 * that uses ids already.
 */
using Kesh.Content.Compiler;
using Kesh.Content.Compiler.Packing;
using Kesh.Content.Compiler.Rules;
using Kesh.Content.Compiler.Source;
using Kesh.Content.Facts;

namespace Kesh.Content.Tests;

public sealed class CardShowsTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-shows").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Theory]
    [InlineData("{\n\"cards\": {\n\"knigth\": { \"weight\": 2 } } }", 3, "There is no \"knigth\" in cards (did you mean \"knight\"?)")]
    [InlineData(
        "{\n\"cards\": { \"knight\": { \"hit\":\n\"battle/fx/clank\" } } }", 3, "There is no effect \"battle/fx/clank\" (did you mean \"battle/fx/clang\"?)")]
    [InlineData("{\n\"cards\": { \"knight\": { \"wait\": 2 } } }", 2, "CardShow has no \"wait\"")]
    [InlineData("{\n\"buffs\": {}, \"talents\": { \"clang\":\n{ \"ground\": { \"radius\": 2 } } } }", 3, "\"picture\" is missing")]
    [InlineData(
        "{\n\"talents\": { \"clang\": { \"flight\": { \"picture\": \"battle/fx/clang\",\n\"count\": 0 } } } }", 3,
        "\"count\" is above 0 and 10 at most, not 0")]
    [InlineData("{\n\"buffs\": { \"cold\": { \"tint\": \"light blue\" } } }", 2, "\"tint\" is a colour such as \"#b0dcff\", not \"light blue\"")]
    [InlineData("{\n\"buffs\": { \"cold\": { \"tint\": \"#b0dcf\" } } }", 2, "\"tint\" is a colour such as \"#b0dcff\", not \"#b0dcf\"")]
    [InlineData("{\n\"talents\": { \"clang\": { \"shake\": 20 } } }", 2, "\"shake\" is 0 at least and 2 at most, not 20")]
    [InlineData("{\n\"buffs\": { \"dizzy\":\n{ \"sway\": 50 } } }", 3, "\"sway\" is 0 at least and 45 at most, not 50")]
    [InlineData("{\n\"buffs\": { \"dizzy\":\n{ \"swaySeconds\": 0 } } }", 3, "\"swaySeconds\" is above 0, not 0")]
    [InlineData("{\n\"cards\": { \"knight\": null } }", 2, "This can't be null")]
    [InlineData("{\n\"cards\": { \"knight\": { \"hit\": null } } }", 2, "\"hit\" can't be null")]
    public void Mistakes_and_names_that_do_not_exist_stop_the_build(string json, int line, string message)
    {
        Compile(json, out var problems);
        // Exactly one problem is allowed, so a mistake must not cause further reports about things
        // that are right.
        var problem = Assert.Single(problems.All);
        Assert.Equal((line, message), (problem.Line, problem.Message));
    }

    /// <summary>
    /// Card 7 has a talent for blows on the run that spares a group of cards, and buff 3 removes other buffs. The other
    /// card and buff don't.
    /// </summary>
    [Theory]
    [InlineData("""{ "cards": { "7": { "bounce": {} } }, "buffs": { "3": { "loss": {} } } }""", null)]
    [InlineData("""{ "cards": { "8": { "bounce": {} } } }""", "The card 8 has a \"bounce\"")]
    [InlineData("""{ "buffs": { "4": { "loss": {} } } }""", "The buff 4 has a \"loss\"")]
    public void Effects_that_no_fight_would_show_are_reported(string shows, string? fault)
    {
        var storage = new Storage();
        storage.AddFileBinary("cards", Data.Of("""{ "ram": { "id": 7, "talents": [1] }, "hen": { "id": 8, "talents": [2] } }""").Encode());
        // Both talents have the same trigger. They differ in the inverted condition on group 5, so
        // this must decide whether a "bounce" is accepted.
        storage.AddFileBinary("cardTalents", Data.Of("""
            {
              "butt": {
                "id": 1,
                "conf": {
                  "trigger": { "choice": "damageEnemyOnRun" },
                  "targetPredicate": { "conditions": [{ "condition": { "choice": "MechanicGroup", "group": 5 }, "invert": true }] }
                }
              },
              "peck": { "id": 2, "conf": { "trigger": { "choice": "damageEnemyOnRun" } } }
            }
            """).Encode());
        storage.AddFileBinary("cardBuff", Data.Of("""
            {
              "dispel": { "id": 3, "conf": { "effects": [{ "choice": "deactivateEffectGroupImpact", "group": 5 }] } },
              "nap": { "id": 4, "conf": { "effects": [{ "choice": "ghostly" }] } }
            }
            """).Encode());

        var faults = ShowRules.Check((CardShows)DB.Read("CardShows.json", shows)!, storage);
        // Without an expected fault the filter lets all messages through, so there must be none.
        // Otherwise exactly one message has to start with the expected text, and different ones
        // don't matter.
        Assert.Equal(fault == null ? 0 : 1, faults.Count(found => fault == null || found.StartsWith(fault, StringComparison.Ordinal)));
    }

    [Fact]
    public void The_game_reads_the_ids_of_the_records_that_the_author_names()
    {
        Compile("""
            {
              "cards": {
                // ёж
                /* ёж */ "ёж": { "weight": 3 }, "knight": { "weight": 2, "hit": "battle/fx/clang" }
              }
            }
            """, out var problems).Write(_folder);

        Assert.Empty(problems.All);
        var shows = DB.Load(_folder).GetFirst<CardShows>();
        // The keys are ids in the order of the author's names: "ёж" is 12 and "knight" is 7. The
        // comments in front of the first name must not disturb this.
        Assert.Equal([12, 7], shows.Cards.Keys);
        Assert.Equal((2f, "battle/fx/clang"), (shows.Cards[7].Weight, shows.Cards[7].Hit));
    }

    [Fact]
    public void A_removed_fact_disappears_from_the_packed_ones()
    {
        File.WriteAllText(Path.Combine(_folder, "TutorialPhaseConf.1-removed.json"), "{}");
        Compile("{}", out _).Write(_folder);
        // GetFiles doesn't look into subfolders, so the author's own CardShows.json under "facts"
        // isn't counted. The file that was there before the build must be gone.
        Assert.Equal(["CardShows.json"], Directory.GetFiles(_folder).Select(Path.GetFileName));
    }

    private FactFiles Compile(string json, out Problems problems)
    {
        var facts = Directory.CreateDirectory(Path.Combine(_folder, "facts")).FullName;
        var effects = Directory.CreateDirectory(Path.Combine(_folder, "art", "battle", "fx")).FullName;
        // This makes "battle/fx/clang" an effect that exists. A path in the facts has neither the
        // folder "art" nor the ending ".skel.json".
        File.WriteAllText(Path.Combine(effects, "clang.skel.json"), "{}");
        File.WriteAllText(Path.Combine(facts, "CardShows.json"), json);
        problems = new Problems();
        var cards = SourceReader.Read("cards", """{ "knight": { "id": 7 }, "ёж": { "id": 12 } }""", problems);
        var talents = SourceReader.Read("cardTalents", """{ "clang": { "id": 3 } }""", problems);
        var buffs = SourceReader.Read("cardBuff", """{ "cold": { "id": 5 }, "dizzy": { "id": 6 } }""", problems);
        var source = ContentSource.From(
            new Dictionary<string, SourceNode?> { ["cards"] = cards, ["cardTalents"] = talents, ["cardBuff"] = buffs }, problems);
        var assets = new AssetList();
        var files = new FactFiles(facts, source, assets, problems);
        // The check has to come after FactFiles, which is given the list while it is still empty.
        assets.Check(_folder, problems);
        return files;
    }
}
