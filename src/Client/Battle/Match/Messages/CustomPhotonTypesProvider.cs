using System.Reflection;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>Makes the battle's records known to a room client.</summary>
public static class CustomPhotonTypesProvider
{
    /// <summary>Each event's record.</summary>
    public static IReadOnlyDictionary<byte, Type> Records { get; } =
        (from type in typeof(CustomPhotonTypesProvider).Assembly.GetTypes()
         let e = type.GetCustomAttribute<NetworkEventAttribute>()
         where e != null
         select (e.Type, type)).ToDictionary();

    public static void Register(IRoomClient room)
    {
        foreach (var (code, type) in Records)
        {
            room.Payloads.Register(code, type);
        }
    }
}
