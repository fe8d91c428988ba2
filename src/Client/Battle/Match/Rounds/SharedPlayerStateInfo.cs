using System.Text.Json.Serialization;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>A participant in the <see cref="SharedState"/>.</summary>
public sealed class SharedPlayerStateInfo : INetworkSerializable
{
    public int PlayerId { get; set; }

    /// <summary>How often he may still leave the game's window.</summary>
    public int CollapseCount { get; set; }

    public float CollapseTimer { get; set; }

    /// <summary>The game's window is in front of him.</summary>
    public bool Focus { get; set; } = true;

    /// <summary>Cards that he could still place at his last squad update.</summary>
    public int LastSummons { get; set; }

    /// <summary>Of his shop cards. Stays on this machine.</summary>
    public int NextUniqId { get; set; }

    public bool IsReadyForFight { get; set; }

    /// <summary>He had his turn in this round. Stays on this machine.</summary>
    public bool WasPicked { get; set; }

    public bool IsPicked { get; set; }

    /// <summary>Seconds left.</summary>
    public float PickTimer { get; set; }

    public List<SquadUnitInfo> SquadInfo { get; set; } = [];

    /// <summary>Cards that he hasn't placed.</summary>
    public List<ShopCard> ShopCards { get; set; } = [];

    /// <summary>The last round for which the player was dealt cards; -1 before the first. Stays on this machine.</summary>
    public int DealtRound { get; set; } = -1;

    /// <summary>Number of cards that the player had left when the last preparation ended. Stays on this machine.</summary>
    public int CardsLeft { get; set; }

    /// <summary>Stays on this machine.</summary>
    [JsonIgnore]
    public Player? Player { get; set; }

    public int StartPickedTime { get; set; }

    public int FinishPickedTime { get; set; }

    /// <summary>
    /// Squad, hand, and how often he may still leave stay: this game has heard of them itself, and later. Who has none left has lost.
    /// </summary>
    public void Fill(SharedPlayerStateInfo other)
    {
        CollapseTimer = other.CollapseTimer;
        Focus = other.Focus;
        IsReadyForFight = other.IsReadyForFight;
        IsPicked = other.IsPicked;
        PickTimer = other.PickTimer;
        StartPickedTime = other.StartPickedTime;
        FinishPickedTime = other.FinishPickedTime;
    }

    public void Serialize(NetworkWriter writer)
    {
        writer.WritePacked(PlayerId);
        writer.WritePacked(CollapseCount);
        writer.WritePacked(LastSummons);
        writer.Write(Focus);
        writer.Write(IsReadyForFight);
        writer.Write(IsPicked);
        writer.Write(CollapseTimer);
        writer.Write(PickTimer);
        writer.Write(SquadInfo);
        writer.Write(ShopCards);
        writer.Write(StartPickedTime);
        writer.Write(FinishPickedTime);
    }

    public void Deserialize(NetworkReader reader)
    {
        PlayerId = reader.ReadPacked();
        CollapseCount = reader.ReadPacked();
        LastSummons = reader.ReadPacked();
        Focus = reader.ReadBoolean();
        IsReadyForFight = reader.ReadBoolean();
        IsPicked = reader.ReadBoolean();
        CollapseTimer = reader.ReadSingle();
        PickTimer = reader.ReadSingle();
        reader.Read(SquadInfo);
        reader.Read(ShopCards);
        StartPickedTime = reader.ReadInt32();
        FinishPickedTime = reader.ReadInt32();
    }
}
