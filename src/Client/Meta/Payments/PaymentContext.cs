using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Payments;

/// <summary>Identifies a purchase. It is passed to the store and returned with the result.</summary>
public sealed record PaymentContext(int UserId, int ItemId, int OfferId = 0)
{
    private static readonly JsonSerializerOptions Options = new()
    {
        PropertyNameCaseInsensitive = true, NumberHandling = JsonNumberHandling.AllowReadingFromString,
    };

    /// <summary>Returns null if the text isn't a valid context.</summary>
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

    /// <summary>Returns the context as JSON, with its numbers written as strings.</summary>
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
