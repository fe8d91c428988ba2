namespace Kesh.Client.DevTools;

public sealed record ConsoleCommand(string Name, string Help, Delegate Handler)
{
    public Type[] Parameters { get; } = [.. Handler.Method.GetParameters().Select(static parameter => parameter.ParameterType)];

    public string[] ParameterNames { get; } = [.. Handler.Method.GetParameters().Select(static parameter => parameter.Name!)];

    /// <summary>Whether the last argument is a text that may be left out.</summary>
    public bool MayEndEarly { get; } = Handler.Method.GetParameters() is [.., { DefaultValue: "" }];

    /// <summary>Returns the command as it is typed, and its description.</summary>
    public override string ToString() => string.Join(' ', [Name, .. ParameterNames.Select(static parameter => $"<{parameter}>")]) + " : " + Help;
}
