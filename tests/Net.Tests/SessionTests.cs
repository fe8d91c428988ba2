/*
 * Checks how Session reads a login answer from JSON and writes it back. Most tests go through
 * FromJson, ToJson or both, and one reads the written content again as ContentApiResponse. The
 * last checks when maintenance counts as finished.
 */
using System.Text.Json;
using Kesh.Net.Login;

namespace Kesh.Net;

public class SessionTests
{
    [Fact]
    public void Numbers_may_be_sent_as_texts()
    {
        var session = Session.FromJson("""
            {"uid": "1234567890123", "version": 7, "flags": null, "unknown": {}, "socialLinks": {"mob": ["5", 7]},
             "esrv": {"port": 70, "connectionSettings": {"httpConnectionTimeout": 1, "httpListenTimeout": 2}}}
            """);
        // Too large for 32 bits, so the id needs a long.
        Assert.Equal(1234567890123, session.Uid);
        Assert.Equal(7, session.Version);
        Assert.Equal([5L, 7L], session.SocialLinks!.Mob!);
        // The text has 1 under httpConnectionTimeout, yet the property is expected to stay 0,
        // while httpListenTimeout is taken over.
        Assert.Equal(0, session.Esrv!.ConnectionSettings.HttpConnectionTimeout);
        Assert.Equal(2, session.Esrv.ConnectionSettings.HttpListenTimeout);
        Assert.Null(session.Settings);
        // The id goes out as text again, even though it is held as a number.
        Assert.Contains("\"uid\":\"1234567890123\"", session.ToJson());
    }

    [Fact]
    public void Values_of_any_kind_are_written_as_they_were_read()
    {
        const string Lists = """["a",1.5,{"b":[true]}]""";
        var text = Session.FromJson($$"""{"settings": {"authParams": {{Lists}} }, "content": {"downloadRestrictions": {{Lists}} } }""").ToJson();
        Assert.Contains($"\"authParams\":{Lists}", text);
        Assert.Contains($"\"downloadRestrictions\":{Lists}", text);
    }

    [Fact]
    public void The_contents_addresses_can_also_be_read_as_they_were_sent()
    {
        var sent = new Session { Content = new() { BuildTs = 5, ServerUrl = new Uri("http://a/"), ContentUrl = new Uri("http://a/c/"), ConfigUrl = "m" } };
        using var answer = JsonDocument.Parse(sent.ToJson());
        var read = answer.RootElement.GetProperty("content").Deserialize<ContentApiResponse>()!;
        // BuildTs is set as the number 5 but read back as the text "5".
        Assert.Equal(("5", "http://a/", "http://a/c/", "m"), (read.build_ts, read.server_url, read.content_url, read.config_url));
    }

    /// <summary>
    /// "null" is valid JSON for which the serializer returns null instead of throwing, so FromJson
    /// has to reject it itself. The others have a wrong type or aren't JSON.
    /// </summary>
    [Theory]
    [InlineData("""{"uid": "12a"}""")]
    [InlineData("""{"uid": 1.5}""")]
    [InlineData("""{"socialLinks": {"mob": 5}}""")]
    [InlineData("""{"esrv": []}""")]
    [InlineData("null")]
    [InlineData("<html>")]
    public void A_damaged_login_answer_fails_to_parse(string text) => Assert.Throws<JsonException>(() => Session.FromJson(text));

    [Fact]
    public void Maintenance_is_over_a_second_after_its_end()
    {
        var now = DateTime.UnixEpoch.AddSeconds(1000);
        // At second 1000 an end of 999 has passed, but an end of 1000 has not: the end must be
        // strictly earlier.
        Assert.True(new Session { TechWorksEndTimestamp = 999 }.TechWorksFinished(now));
        Assert.False(new Session { TechWorksEndTimestamp = 1000 }.TechWorksFinished(now));
    }
}
