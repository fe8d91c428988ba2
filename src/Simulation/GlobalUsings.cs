global using Kesh.Content.Battle;
global using TriggersE = Kesh.Content.Battle.Talents.CardTalents.ConfStruct.TriggersE;
