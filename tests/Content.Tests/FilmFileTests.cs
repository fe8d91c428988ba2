/*
 * Checks that broken film files are reported as problems when content is built. Each case writes
 * one JSON film into a temporary folder, runs FilmFiles.Check over it with a storage that knows a
 * single card, and searches the collected problems for a fragment of the expected message.
 */
using Kesh.Content.Compiler;
using Kesh.Content.Facts;
using Kesh.Core.Amf3;

namespace Kesh.Content.Tests;

public sealed class FilmFileTests
{
    [Theory]
    [InlineData("""{ "to": 5, "round": { "playerSummonSequence": [{ "cardId": 9, "cell": { "col": 2, "row": 0 } }] } }""", "There is no card 9")]
    [InlineData("""{ "to": 5, "round": { "playerSummonSequence": [{ "cardId": 1, "cell": { "col": 2, "row": 4 } }] } }""", "beside the field")]
    [InlineData("""{ "to": 5, "round": { "playerSummonSequence": [{ "cardId": 1 }] } }""", "a cell of its own")]
    [InlineData(
        """{ "to": 5, "round": { "playerSummonSequence": [{ "cardId": 1, "isOpponentField": true, "cell": { "col": 2, "row": 0 } }] } }""",
        "isOpponentField")]
    [InlineData("""{ "to": 5 }""", "Somebody")]
    [InlineData("""{ "from": 6, "to": 5, "round": { "playerSummonSequence": [{ "cardId": 1, "cell": { "col": 2, "row": 0 } }] } }""", "from 6 to 5")]
    [InlineData("""{ "until": 5 }""", "until")]
    public void A_film_that_cannot_be_fought_stops_the_build(string film, string fault)
    {
        var storage = new Storage();
        // Card 1 is the only card, so a film with card 9 fails on the card, while the films with
        // card 1 get past that and fail on their own fault.
        storage.AddFileBinary("cards", new Amf { ["one"] = new Amf { ["id"] = 1 } });
        var folder = Directory.CreateTempSubdirectory("kesh-films");
        try
        {
            File.WriteAllText(Path.Combine(folder.FullName, "one.json"), film);
            var problems = new Problems();
            FilmFiles.Check(folder.FullName, new BattleSettings(), storage, problems);
            // One matching problem is enough; the film may cause others too.
            Assert.Contains(problems.All, problem => problem.Message.Contains(fault));
        }
        finally
        {
            folder.Delete(recursive: true);
        }
    }
}
