/*
 * Holds a player's state in memory for tests that need an IPlayer. A test fills the collections
 * directly, and the lookups answer from them: 0 for absent money or skills, null for an absent
 * value. SetValue replaces what the key held.
 */
namespace Kesh.Content.Tests;

internal sealed class FakePlayer : IPlayer
{
    public Dictionary<int, int> Money { get; } = [];

    public Dictionary<string, int> Skills { get; } = [];

    public HashSet<int> Cards { get; } = [];

    public Dictionary<string, string> Values { get; } = [];

    public int Rating { get; set; }

    public int RatingMax { get; set; }

    public int TutorialPhaseIndex => 0;

    public int GetMoney(int code) => Money.GetValueOrDefault(code);

    public int GetSkill(string code) => Skills.GetValueOrDefault(code);

    public bool HasCard(int cardId) => Cards.Contains(cardId);

    public string? GetValue(string key) => Values.GetValueOrDefault(key);

    public void SetValue(string key, string value) => Values[key] = value;
}
