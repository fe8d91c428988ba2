/*
 * Feeds JSON bodies with secrets nested in objects, lists and repeated keys to Logger and checks
 * the lines that CapturedLog catches.
 */
using Kesh.Net.Http;
using Kesh.Testing;

namespace Kesh.Net;

public class LoggerTests
{
    [Theory]
    [InlineData("""{"auth": {"mob": "SECRET"}, "lang": "en", "esrv": {"key": "SECRET", "port": 7}}""")]
    [InlineData("""[{"lang": "en", "list": [{"key": "SECRET"}]}]""")]
    [InlineData("""{"data": {"socnet": "bn", "request": {"access_token": "SECRET"}}}""")]
    [InlineData("""{"lang": "en", "key": "SECRET", "key": "SECRET"}""")]
    public void Secrets_never_reach_the_log(string body)
    {
        using var log = new CapturedLog();
        Logger.LogHttpRequestData(body, "Auth:auth");
        Logger.LogHttpResponseData(body, "Auth:auth");
        Logger.LogHttpRequestData(body, null);
        // Three calls give two lines. The count matters because Assert.All also passes on an empty
        // list.
        Assert.Equal(2, log.Lines.Count);
        Assert.All(log.Lines, line => Assert.DoesNotContain("SECRET", line));
    }
}
