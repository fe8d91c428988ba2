using System.Text.Json.Nodes;
using Kesh.Client.Platform.Tolv;

namespace Kesh.Client.Platform.Phone;

/// <summary>A notification of this phone. Most settings for its look are ignored.</summary>
internal sealed class PhoneNotification(string text, int id, long due) : IJavaObject
{
    private string _payload = "{}";

    public int Id => id;

    /// <summary>Time at which the notification is due, in Unix seconds.</summary>
    public long Due => due;

    public string Title { get; private set; } = "";

    public string Text => text;

    /// <summary>Name of the small picture; empty if there is none.</summary>
    public string Icon { get; private set; } = "";

    public object? Call(string method, params object?[] arguments)
    {
        switch (method)
        {
            case "getId":
                return id;
            case "asJsonString":
                return new JsonObject { ["id"] = id, ["title"] = Title, ["message"] = text, ["payload"] = _payload }.ToJsonString();
            case "setTitle":
                Title = (string)arguments[0]!;
                return null;
            case "setIcon":
                Icon = (string)arguments[0]!;
                return null;
            case "setDeveloperPayload":
                _payload = (string)arguments[0]!;
                return null;
            case ['s', 'e', 't', ..]:
                return null;
            default:
                throw new MissingMethodException(nameof(PhoneNotification), method);
        }
    }
}
