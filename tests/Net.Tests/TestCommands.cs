/*
 * Provides two simple commands for tests: one with a free name, whose event "slow" asks for the
 * waiting screen, and one that can be cached as JSON and counts as a fight result.
 */
using System.Text.Json.Nodes;
using Kesh.Core.Amf3;
using Kesh.Net.Commands;

namespace Kesh.Net;

internal sealed class TestCommand(string name, string text = "") : CommandBase(name)
{
    public override bool ShowsWaitingScreen => CommandEvent == "slow";

    protected override void AddFields(Amf body)
    {
        body["key"] = text;
        body["value"] = text;
    }
}

internal sealed class CachedTestCommand(string text) : CommandBase("fightFinish"), ICachedCommand
{
    /// <summary>
    /// A constant, so tests can name the identity without an instance.
    /// </summary>
    public const string Identity = "Test.Cached";

    public string ClassIdentity => Identity;

    public override bool IsFightResult => true;

    public JsonObject ToCache() => new() { ["text"] = text };

    protected override void AddFields(Amf body) => (body["type"], body["text"]) = ("duel", text);
}
