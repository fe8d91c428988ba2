using System.Reflection;
using Kesh.Core.Rooms;
using Kesh.Runtime;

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

        Task.Run(WarmUp).Forget("#photon# Warming up");
    }

    /// <summary>The first message of a kind would cost its frame some milliseconds: the log's form is worked out at its first use.</summary>
    private static void WarmUp()
    {
        foreach (var type in Records.Values)
        {
            _ = Activator.CreateInstance(type)!.ToString();
        }

        _ = SquadUpdateData.Create(0, 0, [default]).ToString();
    }
}
