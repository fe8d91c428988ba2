using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Payments;

/// <summary>Travels with a purchase to the store and comes back with its result.</summary>
public sealed record PaymentContext(int UserId, int ItemId, int OfferId = 0)
{
    private static readonly JsonSerializerOptions Options = new()
    {
        PropertyNameCaseInsensitive = true, NumberHandling = JsonNumberHandling.AllowReadingFromString,
    };

    /// <summary>Null for a text that isn't ours.</summary>
    public static PaymentContext? FromJson(string? json)
    {
        try
        {
            return string.IsNullOrEmpty(json) ? null : JsonSerializer.Deserialize<PaymentContext>(json, Options);
        }
        catch (JsonException)
        {
            return null;
        }
    }

    /// <summary>Numbers are texts: the store knows nothing else.</summary>
    public string GetJson()
    {
        var json = new JsonObject { ["userId"] = ToText(UserId), ["itemId"] = ToText(ItemId) };
        if (OfferId > 0)
        {
            json["offerId"] = ToText(OfferId);
        }

        var text = json.ToJsonString();
        Log.Info($"PaymentContext.GetJson: {text}");
        return text;
    }

    private static string ToText(int number) => number.ToString(CultureInfo.InvariantCulture);
}
