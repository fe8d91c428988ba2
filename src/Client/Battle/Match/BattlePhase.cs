/*
 * Numbers the stages of a battle from 0, Unknown, to 4.
 */
namespace Kesh.Client.Battle.Match;

public enum BattlePhase { Unknown = 0, BattleStarted = 1, RoundPreparation = 2, RoundFight = 3, BattleFinished = 4 }
