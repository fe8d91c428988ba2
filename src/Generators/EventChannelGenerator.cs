/*
 * Writes one source file per marked enumeration, containing its event classes and its share of the
 * partial class Streams. Initialize has Write build the whole text in the transform step, and the
 * output step merely adds it. Write reads the attribute to decide which methods the channel gets,
 * and leaves the event classes to WriteRecords. In Streams, methods of the same name from several
 * channels are overloads that differ in the enumeration they take.
 */
using System.Text;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Kesh.Generators;

/// <summary>
/// Generates a channel of the event bus for each enumeration marked <c>[Channel]</c>: the classes of its events, and
/// methods such as <c>Raise</c> and <c>Subscribe</c> in <c>Streams</c>.
/// </summary>
[Generator]
public sealed class EventChannelGenerator : IIncrementalGenerator
{
    private const string Attribute = "Kesh.Core.Events.ChannelAttribute";

    // A copy of the enumeration Delivery in Core. Both must have the same members in the same order.
    private enum Delivery { Direct, Queued, Room, Received }

    public void Initialize(IncrementalGeneratorInitializationContext context)
    {
        // The result is a pair of strings, which compares by value. Adding a member after the
        // first one gives the same text, so the file isn't added again.
        var channels = context.SyntaxProvider.ForAttributeWithMetadataName(
            Attribute,
            static (node, _) => node is EnumDeclarationSyntax,
            static (found, _) => Write(found.TargetSymbol.Name, found.Attributes[0], FirstMember(found.TargetSymbol)));
        context.RegisterSourceOutput(channels, static (output, channel) => output.AddSource(channel.File, channel.Code));
    }

    /// <summary>
    /// The first declared member is what the generated channel is constructed with, so the order of
    /// members matters, and the enumeration needs at least one.
    /// </summary>
    private static string FirstMember(ISymbol channel) =>
        ((INamedTypeSymbol)channel).GetMembers().OfType<IFieldSymbol>().First().Name;

    private static (string File, string Code) Write(string name, AttributeData settings, string none)
    {
        // The attribute's enumeration value arrives as a boxed int, hence the cast by way of int.
        // 1 becomes Queued, for example.
        var delivery = (Delivery)(int)settings.ConstructorArguments[0].Value!;
        var twoPayloads = IsSet(settings, "TwoPayloads");
        // PayloadOnly leaves out the plain Raise, Subscribe and AsObservable without data. The
        // methods for rooms below don't depend on it.
        var bare = !IsSet(settings, "PayloadOnly");
        var fromRoom = delivery is Delivery.Room or Delivery.Received;

        var code = new StringBuilder();
        code.AppendLine("#nullable enable").AppendLine("namespace Kesh.Core.Events;").AppendLine();
        WriteRecords(code, name, fromRoom, twoPayloads);

        // The name has to end in "Event", because the cut goes by length. ScoreEvent gives the
        // streams Score and ScoreEnum and the field ScoreChannel.
        var stream = name.Substring(0, name.Length - "Event".Length);
        var channel = stream + "Channel";
        void Line(string text) => code.Append("    ").AppendLine(text);

        code.AppendLine("public static partial class Streams").AppendLine("{");
        Line($"private static readonly Channel<{name}, {name}Param> {channel} = new({name}.{none}, new {name}Param({name}.{none}));");
        Line($"public static ReactiveStream<{name}Param> {stream} => {channel}.Payloads;");
        Line($"public static ReactiveStream<{name}> {stream}Enum => {channel}.Bare;");

        Line($"public static bool IsHeard({name} e) => {channel}.IsHeard(e);");
        var deliver = delivery == Delivery.Direct ? "Deliver" : "Enqueue";
        // Room gets its own Raise methods further down. A Received channel gets neither these nor
        // those, only RaiseLocal.
        if (delivery is Delivery.Direct or Delivery.Queued)
        {
            if (bare)
            {
                Line($"public static void Raise({name} e) => {channel}.{deliver}(e);");
            }

            Line($"public static void Raise<T>({name} e, T data) => {channel}.{deliver}(new {name}Param<T>(e, data));");
        }

        if (twoPayloads)
        {
            Line($"public static void Raise<T1, T2>({name} e, T1 data, T2 data2) => {channel}.{deliver}(new {name}Param<T1, T2>(e, data, data2));");
            Line($"public static System.IDisposable Subscribe<T1, T2>({name} e, System.Action<T1, T2> action) => {channel}.Subscribe(e, action);");
            Line($"public static R3.Observable<T2> Where<T1, T2>({name} e, System.Func<T2, bool> predicate) => {channel}.Where<T1, T2>(e, predicate);");
        }

        if (delivery == Delivery.Room)
        {
            // The event is passed on as a byte too, so the values of a Room enumeration have to
            // lie between 0 and 255.
            Line($"public static void Raise({name} e) => RaiseInRoom(e, (byte)e);");
            Line($"public static void Raise<T>({name} e, T data) => RaiseInRoom(e, (byte)e, data);");
        }

        if (fromRoom)
        {
            // RaiseLocal puts the event straight into the channel's queue, without RaiseInRoom.
            Line($"public static void RaiseLocal({name} e) => {channel}.Enqueue(e);");
            Line($"public static void RaiseLocal<T>({name} e, T data)");
            Line("{");
            // Doubled braces stand for single ones in the generated code. Null data is raised as
            // an event without payload.
            Line($"    if (data is null) {{ {channel}.Enqueue(e); }} else {{ {channel}.Enqueue(new {name}Param<T>(e, data)); }}");
            Line("}");
        }

        if (bare)
        {
            Line($"public static System.IDisposable Subscribe({name} e, System.Action action) => {channel}.Subscribe(e, action);");
            Line($"public static R3.Observable<{name}> AsObservable({name} e) => {channel}.AsObservable(e);");
        }

        // These two exist for each channel, whatever its settings.
        Line($"public static System.IDisposable Subscribe<T>({name} e, System.Action<T> action) => {channel}.Subscribe(e, action);");
        Line($"public static R3.Observable<T> Where<T>({name} e, System.Func<T, bool> predicate) => {channel}.Where(e, predicate);");
        code.AppendLine("}");
        return (name + ".g.cs", code.ToString());
    }

    /// <summary>
    /// Writes the classes before Write opens Streams, so that they end up beside it and not nested
    /// in it. The class with two payloads derives from the one with a single payload, so it also
    /// counts as an IPayload&lt;T1&gt;.
    /// </summary>
    private static void WriteRecords(StringBuilder code, string name, bool fromRoom, bool twoPayloads)
    {
        var root = fromRoom ? "RoomEvent" : "BaseEvent";
        code.AppendLine($"public class {name}Param({name} type) : {root}<{name}>(type);").AppendLine();
        code.AppendLine($"public class {name}Param<T>({name} type, T data) : {name}Param(type), IPayload<T>");
        code.AppendLine("{").AppendLine("    public T Data { get; } = data;").AppendLine("}").AppendLine();
        if (twoPayloads)
        {
            code.AppendLine($"public class {name}Param<T1, T2>({name} type, T1 data, T2 data2) : {name}Param<T1>(type, data), IPayload<T1, T2>");
            code.AppendLine("{").AppendLine("    public T2 Data2 { get; } = data2;").AppendLine("}").AppendLine();
        }
    }

    /// <summary>
    /// An argument that the attribute doesn't name is missing from the list, and so counts as
    /// false.
    /// </summary>
    private static bool IsSet(AttributeData settings, string name) =>
        settings.NamedArguments.Any(argument => argument.Key == name && argument.Value.Value is true);
}
