namespace Kesh.Client.DevTools;

public sealed record ConsoleCommand(string Name, string Help, Delegate Handler)
{
    /// <summary>The types of the arguments.</summary>
    public Type[] Parameters { get; } = [.. Handler.Method.GetParameters().Select(static parameter => parameter.ParameterType)];

    public string[] ParameterNames { get; } = [.. Handler.Method.GetParameters().Select(static parameter => parameter.Name!)];

    /// <summary>The last argument is a text that may be left out.</summary>
    public bool MayEndEarly { get; } = Handler.Method.GetParameters() is [.., { DefaultValue: "" }];

    /// <summary>As one types it.</summary>
    public override string ToString() => string.Join(' ', [Name, .. ParameterNames.Select(static parameter => $"<{parameter}>")]) + " : " + Help;
}
