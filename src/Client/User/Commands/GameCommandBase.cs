using Kesh.Core.Amf3;
using Kesh.Net.Commands;

namespace Kesh.Client.User.Commands;

/// <summary>A command to the server: its name and its fields, in the order in which they are sent.</summary>
public abstract class GameCommandBase : CommandBase
{
    protected GameCommandBase(string name, params (string Key, Amf Value)[] fields)
        : this(name, Amf.NewArray())
    {
        foreach (var (key, value) in fields)
        {
            Fields[key] = value;
        }
    }

    protected GameCommandBase(string name, Amf fields)
        : base(name) => Fields = fields;

    protected Amf Fields { get; }

    protected override void AddFields(Amf body)
    {
        foreach (var (key, value) in Fields.Content)
        {
            body[key] = value;
        }
    }
}
