#pragma once

#include <cstdint>

// All messages of the game with their payloads, in order. The ids are used between machines and in saved
// games, so they never change. Payloads in square brackets are optional.
enum BFMessageId : std::uint16_t {
    kMsgMoveForward = 1,            // int objectId, bool pressed
    kMsgMoveBackward = 2,           // int objectId, bool pressed
    kMsgStepLeft = 3,               // int objectId, bool pressed
    kMsgStepRight = 4,              // int objectId, bool pressed
    kMsgTurnBody = 7,               // int objectId, float angle
    kMsgLookPitch = 8,              // int objectId, float angle
    kMsgAxisForward = 9,            // int objectId, float value
    kMsgAxisSide = 10,              // int objectId, float value
    kMsgRun = 11,                   // int objectId, bool pressed
    kMsgMoveSlow = 12,              // int objectId, bool pressed
    kMsgMoveFast = 13,              // int objectId, bool pressed
    kMsgPeekLeft = 14,              // int objectId, bool pressed
    kMsgPeekRight = 15,             // int objectId, bool pressed
    kMsgStanceDown = 16,            // int objectId, bool pressed
    kMsgStanceUp = 17,              // int objectId, bool pressed
    kMsgPerformAction = 18,         // int objectId, bool pressed, [int targetId]
    kMsgStopPlayerInput = 19,       // int objectId
    kMsgToggleStance = 20,          // int objectId, bool pressed
    kMsgLookYaw = 21,               // int objectId, float angle
    kMsgStartBodyMotionSlot1 = 22,  // int humanId
    kMsgSmoothOpenDoor = 23,        // int objectId, bool pressed
    kMsgSmoothCloseDoor = 24,       // int objectId, bool pressed
    kMsgSetWeaponRaised = 25,       // int humanId, bool raised
    kMsgStopControlledObjects = 26, // int objectId (-1 = all local ones)
    kMsgAlwaysRun = 27,             // int objectId, bool pressed
    kMsgAgentControls = 91,         // int humanId, object HumanControls

    kMsgPlayerTakesObject = 102,  // int objectId, uchar playerSlot
    kMsgCameraFollowsHuman = 109, // int humanId, uchar localIndex
    kMsgCameraLeavesHuman = 110,  // int humanId
    kMsgGivePlayerObject = 111,   // uchar playerSlot, int objectId
    kMsgToggleEndlessItems = 112,
    kMsgToggleInvincibleAI = 113,
    kMsgToggleGodMode = 114,
    kMsgToggleUnnoticedPlayers = 115,
    kMsgObserveNextHuman = 116,     // bool pressed (acts on false)
    kMsgObservePreviousHuman = 117, // bool pressed (acts on false)
    kMsgSpectateSlot = 118,         // uchar viewerSlot, uchar targetSlot
    kMsgSetInputContext = 119,      // char context, [uchar player]

    // uint stateWord, bool takeGameType, bool unused, bool takeDetail1, bool takeDetail0
    kMsgRequestGameState = 201,
    kMsgSetGameState = 202,      // uint stateWord, [uint oldWord]
    kMsgGameStateChanging = 203, // uint newWord, uint oldWord
    kMsgGameStateChanged = 204,  // uint newWord, uint oldWord
    kMsgTogglePause = 211,       // bool pressed
    kMsgStartReplayRecording = 212,
    kMsgReplayRecordingStarted = 215,
    kMsgStopReplayRecording = 216,
    kMsgStartReplayPlayback = 217,
    kMsgReplayPlaybackStarted = 220,
    kMsgReplayReserved = 221,
    kMsgReplayPlaybackEnded = 222,
    kMsgStopReplayPlayback = 223,
    kMsgSaveGame = 224,               // ushort zero, string title, string fileName
    kMsgLoadGame = 225,               // ushort zero, string fileName
    kMsgQuickSave = 226,              // bool pressed
    kMsgQuickLoad = 227,              // bool pressed
    kMsgRequestReplayRecording = 228, // bool start
    kMsgGamePaused = 229,
    kMsgGameResumed = 230, // uchar playerSlot
    kMsgGameSaved = 231,   // bool success
    kMsgGameLoaded = 232,  // bool success
    kMsgGameLoading = 233,
    kMsgLoadGameFromBuffer = 234,

    // ushort classId, int objectId, char ownerMachine, uchar playerSlot, object setupMessage
    kMsgCreateGameObject = 301,
    kMsgGameObjectCreated = 302, // object gameObject, int objectId
    kMsgDeleteGameObject = 303,  // int objectId
    kMsgSetObjectOwner = 304,    // int objectId, char machine
    kMsgSetStateBroadcast = 305, // bool on
    kMsgPushObjectStates = 306,
    kMsgDeleteGameObjectNow = 308, // int objectId
    kMsgLoadGameObject = 309,      // uint objectId, ushort classId, binary state
    kMsgSetHighestObjectId = 310,  // int objectId

    kMsgNetworkReserved501 = 501, // never posted
    kMsgDropMachine = 502,        // char machine, short reason
    kMsgClientSetReserved1 = 505, // never posted
    kMsgClientSetReserved2 = 506, // never posted
    kMsgServerSetReserved1 = 507, // never posted
    kMsgServerSetReserved2 = 508, // never posted
    kMsgSendThroughHost = 510,    // uchar originSlot, uchar, any, uchar, ...
    kMsgForwardedContent = 511,   // same values as 510
    kMsgForwardByHost = 512,      // same values as 510
    kMsgConnectionLost = 513,     // short reason
    kMsgConnectFailed = 514,      // short reason
    kMsgStartMasterSynch = 515,   // uchar team, uchar maskIndex, uint cookie, float timeout, bool askSlaves
    kMsgMasterSynchQuery = 516,   // int team, uint cookie
    kMsgMasterSynchAnswer = 517,  // int team, uint cookie
    kMsgMasterSynchDone = 518,    // int team, uint cookie, int64 remainingMask
    kMsgSetSlotValue = 519,       // uchar playerSlot, int value
    kMsgAskPassword = 520,        // char passwordIndex
    kMsgPasswordReply = 521,      // char localPlayer, string password
    kMsgRequestDataSynch = 522,   // char machine
    kMsgHostSelected = 523,
    kMsgStartNetwork = 525,   // bool online, [ushort port], [string localAddress]
    kMsgNetworkStarted = 526, // bool success
    kMsgStopNetwork = 527,
    kMsgNetworkStopped = 528,
    kMsgHostInfoChanged = 529,  // address host, bool active
    kMsgRoundEvent = 530,       // int state
    kMsgStartLobbyClient = 531, // bool unused, bool create, int zero
    kMsgCancelNetworkStart = 533,
    kMsgEnterAdZone = 535,   // string zoneName
    kMsgShareDataFile = 536, // string key, object dataFile

    kMsgCycleCameraView = 601,    // bool pressed
    kMsgCameraMoved = 602,        // float3 position, float3 lookDirection, int viewport
    kMsgCycleRenderMode = 604,    // bool pressed
    kMsgDisplayReserved605 = 605, // never posted
    kMsgSetFarPlane = 606,        // float distance
    kMsgSetNearPlane = 607,       // float distance
    kMsgTakeScreenshot = 608,
    kMsgToggleViewPanel = 609,       // bool pressed
    kMsgSetSpottingDistance = 610,   // float distance
    kMsgSetNight = 611,              // bool night
    kMsgThirdPersonTransition = 613, // int humanId, bool out, float length, [float distance, float height]
    kMsgWeaponViewFlash = 614,       // never posted
    kMsgCameraTransition = 616,      // uchar viewport, bool running
    kMsgRequestCameraView = 617, // uchar localIndex, int viewType, [float length, float3 target, uchar slot]

    kMsgLoadMission = 701,     // string missionName
    kMsgLoadEnvironment = 702, // string environmentFile
    kMsgLoadMap = 705,         // string mapFile, bool sameMap
    kMsgResetMission = 707,    // bool notifyValue, bool keep
    kMsgAddItem = 708,         // int humanId, uchar slot, string fileKey, ushort kind, uint configuration
    kMsgRemoveItem = 709,      // int humanId, uchar slot
    kMsgResetSession = 710,
    // uchar playerSlot, uchar rulesTeam, uchar kind (2: as its authority), string name, int playerId, int,
    // string, [bool]
    kMsgSlotJoinsTeam = 712,
    kMsgSlotLeavesTeam = 713,   // uchar playerSlot, uchar team, uchar kind
    kMsgMachineConnected = 714, // char machine, short mark
    kMsgMachineGone = 715,      // char machine, short mark, short reason
    kMsgAddCompany = 716,       // string name, uint company, bool allied, int multiplayerCompany
    kMsgAddPlatoon = 717,       // string name, uint company, uint platoon, int multiplayerPlatoon
    kMsgAddFireTeam = 718,   // string name, uint company, uint platoon, uint fireTeam, string combatModelFile
    kMsgSetTeamMember = 719, // object FireTeamPosition, bool marked
    kMsgMissionLoadFailed = 721,         // uint zero
    kMsgCheckMapIdentity = 723,          // uint mapIdentity
    kMsgSetPendingConnectionValue = 724, // short value
    kMsgStartPreActionSynch = 725,
    // int humanId, uchar slot, then for a firearm ushort magazine, ushort pool, char fireMode, uchar
    // configuration; for other items uint uses
    kMsgSetItemState = 726,
    kMsgRemoveTeamMember = 727, // object FireTeamPosition
    kMsgSetFireTeamSize = 728,  // uint company, uint platoon, uint fireTeam, uint count
    // uint id, uchar kind, then by kind 0 bomb: float time, int objectId, uint unused; 1 uplink: int
    // mainframeId, float time, int terminal1Id, float time, int terminal2Id, float time, float holdTime,
    // uint mainframePoints, uint terminalPoints; 2 hostage: int spawnAreaScriptId, uint points
    kMsgAddRivalryObjective = 729,
    // uchar team, uchar shape, float3 centre, float radius, float3 boxMin, float3 boxMax
    kMsgSetTeamGoalZone = 730,
    kMsgClockState = 731,        // binary timers
    kMsgRestoreRulesState = 733, // binary state
    kMsgAnnounceObjects = 735,
    kMsgReconnectObject = 736, // int objectId
    kMsgLockTeams = 737,
    kMsgSetMissionName = 738, // string missionName
    kMsgSetInventory = 739,   // int humanId, object InventoryContents

    kMsgQuit = 901,             // bool quit
    kMsgWindowFocus = 904,      // bool focused
    kMsgWindowActivation = 905, // bool active
    kMsgHoldDispatch = 906,     // bool hold
    kMsgReturnToShell = 907,    // [ushort screenId]

    kMsgUiCharacterTyped = 1001, // char character
    kMsgUiPointerAxisX = 1002,   // never posted: consumed as a binding
    kMsgUiPointerAxisY = 1003,   // never posted: consumed as a binding
    kMsgUiPrimaryDown = 1004,    // int x, int y
    kMsgUiPrimaryUp = 1005,      // int x, int y
    kMsgUiSecondaryDown = 1006,  // int x, int y
    kMsgUiSecondaryUp = 1007,    // int x, int y
    kMsgUiMiddleDown = 1008,     // int x, int y
    kMsgUiMiddleUp = 1009,       // int x, int y
    kMsgUiPointerMoved = 1010,   // int x, int y, uint player
    kMsgUiWheelUp = 1011,        // bool pressed (not read)
    kMsgBlockGameInput = 1013,   // bool blocked
    kMsgEnableLookInput = 1014,  // bool enabled
    kMsgToggleConsole = 1016,    // bool open
    kMsgUiClicked = 1022,        // object component, bool false
    kMsgShowScreen = 1023,       // ushort screenId, [bool remember], [ushort returnTo]
    kMsgScreenClosed = 1024,     // ushort screenId
    kMsgCloseAllScreens = 1025,
    kMsgUiCommand = 1026,   // int code, values by code
    kMsgUiKeyDown = 1027,   // int keyCode, bool
    kMsgUiKey = 1028,       // int keyCode, bool
    kMsgUiCharacter = 1029, // int character, bool
    kMsgUiActivate = 1030,  // [int keyCode, bool]
    kMsgUiBack = 1031,
    kMsgUpdateUi = 1032,
    kMsgUiKeyRouting = 1033,  // int keyCode, bool
    kMsgUiWheelDown = 1034,   // bool pressed (not read)
    kMsgPlayMovie = 1038,     // bool play, string movieFile
    kMsgSkipMovie = 1039,     // bool pressed (not read)
    kMsgPushToTalk = 1040,    // bool pressed
    kMsgPlayVoice = 1041,     // int -1, bool playing, [int length, pointer data]
    kMsgVoiceCaptured = 1042, // int stream, int byteCount, pointer data
    kMsgVoiceCaptureReady = 1043,
    kMsgUiPointerNotice1 = 1043, // sent by widgets to their screen; never posted, so it can share an id
    kMsgUiPointerNotice2 = 1044, // likewise
    kMsgUiScreenActivated = 1045,
    kMsgUiTooltip = 1047,          // string text
    kMsgUiSelectionChanged = 1048, // ushort childId
    kMsgUiScrollStep = 1049,       // int delta
    kMsgVoiceProcessed = 1050,     // int stream, bool release

    kMsgMouseLookX = 2000,          // int objectId, int delta
    kMsgMouseLookY = 2001,          // int objectId, int delta
    kMsgToggleWeapon = 2003,        // int humanId, bool pressed
    kMsgToggleItem = 2004,          // int humanId, bool pressed
    kMsgSelectWeapon = 2005,        // int humanId, uchar slot
    kMsgSelectItem = 2006,          // int humanId, uchar slot
    kMsgFireWeapon = 2007,          // int humanId, bool pressed
    kMsgUseItem = 2008,             // int humanId, bool pressed
    kMsgGoCode = 2009,              // int objectId, bool pressed
    kMsgReload = 2012,              // int humanId, bool pressed
    kMsgZoomIn = 2013,              // int humanId, bool pressed
    kMsgZoomOut = 2014,             // int humanId, bool pressed
    kMsgAnalogZoomIn = 2015,        // int humanId, bool pressed
    kMsgStickForward = 2017,        // int objectId, int value
    kMsgStickSide = 2018,           // int objectId, int value
    kMsgToggleSpecialVision = 2019, // int humanId, bool pressed
    kMsgSetVisionMode = 2020,       // int humanId, uint mode
    kMsgStageInsertion = 2021,      // int first, int second, string text
    kMsgChooseInsertion = 2022,     // int first
    kMsgSetRulesText2 = 2023,       // string text
    kMsgAnalogZoomOut = 2024,       // int humanId, bool pressed
    kMsgCameraZoomIn = 2025,        // bool pressed
    kMsgCameraZoomOut = 2026,       // bool pressed
    kMsgToggleCameraSwitch = 2029,  // bool pressed (acts on false)
    kMsgToggleWeaponZoom = 2034,    // int humanId, bool pressed
    kMsgRestartWeaponView = 2035,   // int humanId
    kMsgShowWeaponInHand = 2036,    // int humanId, bool shown
    kMsgShowItemInHand = 2037,      // int humanId, bool shown
    kMsgRebuildWeaponModel = 2038,  // int humanId, uchar slot
    kMsgWeaponSwitched = 2039,      // int humanId, bool flag
    kMsgItemSwitched = 2040,        // int humanId
    kMsgHoldBreath = 2041,          // int humanId, bool pressed
    kMsgDecreaseTimer = 2042,       // int humanId, bool pressed
    kMsgIncreaseTimer = 2043,       // int humanId, bool pressed
    kMsgToggleNightVision = 2048,   // int humanId, bool pressed
    // To a replay: int humanId, float zoom, bool zoomed, bool scoped, uint visionMode, int order, int manner
    kMsgPlayerView = 2049,

    kMsgNetworkReset = 2150,
    kMsgSubmitPlayerLook = 2175, // uchar playerSlot, object OzePlayerLook
    kMsgPlayerLook = 2176,       // uchar playerSlot, object OzePlayerLook
    kMsgSubmitLoadout = 2177,    // uchar playerSlot, object Loadout
    kMsgPlayerLoadout = 2178,    // uchar playerSlot, object Loadout

    kMsgGameInfo = 2200, // object OzeGameInfo
    kMsgPlayerNameChanged = 2201,
    kMsgSetPlayerReady = 2213, // uchar playerSlot, bool ready
    kMsgRoundStarting = 2217,
    kMsgPlayerLeftNotice = 2222, // char playerSlot, bool false
    kMsgRosterChanged = 2224,
    kMsgKickMachine = 2227,         // char machine
    kMsgSetPlayerName = 2236,       // char machine, string name, uint playerSlot
    kMsgPlayerDetails = 2241,       // uchar playerSlot, object OzePlayerDetails
    kMsgAssignTeam = 2242,          // uchar playerSlot, uint team
    kMsgSubmitPlayerDetails = 2243, // uchar playerSlot, object OzePlayerDetails
    kMsgFlagCaptured = 2244,        // uchar playerSlot, uchar team
    kMsgObjectiveCaptured = 2245,   // uchar playerSlot, uint objective
    kMsgUplinkState = 2246, // ushort objective, uint terminal1Slot, uint terminal2Slot, uint mainframeSlot
    kMsgSetPlayerStatistic = 2247,       // uchar playerSlot, uint counter, uint value
    kMsgRequestTeam = 2248,              // uchar playerSlot, uint team
    kMsgStatisticsSnapshot = 2249,       // object snapshot (class 71)
    kMsgRoundWon = 2250,                 // int winner
    kMsgActivateRivalryObjective = 2251, // uint objective
    kMsgAwardAHolder = 2252,             // uchar playerSlot
    kMsgAwardBHolder = 2253,             // uchar playerSlot
    kMsgAwardCHolder = 2254,             // uchar playerSlot
    kMsgAwardState = 2255, // uchar aSlot, int aValue, uchar bSlot, int bValue, uchar cSlot, int cThreshold
    kMsgBindRivalryHostage = 2256,    // uint objective, int humanId
    kMsgAddCaptureObject = 2257,      // int objectId
    kMsgActivateCaptureObject = 2258, // int objectId
    kMsgRivalryObjectiveDone = 2259,  // uint objective
    kMsgPlayerRanksUpdated = 2260,    // uchar playerSlot, object OzePlayerInfo

    // string name, object ActorData, float3 position, float heading, uint company, uint platoon, uint
    // fireTeam, uint member, bool placeWithoutRoom, bool ledByAI, uint nationality, int spawnTime, bool
    // male, uint playerClass
    kMsgHumanSetup = 2350,
    kMsgHumanStateUpdate = 2351, // int humanId, object SimHumanStateUpdate
    // string name, string file, float3 position, float3 velocity, float time, int ownerId, ushort roomId,
    // bool pooled
    kMsgProjectileSetup = 2352,
    kMsgProjectileStateUpdate = 2353, // int projectileId, object SimProjectileStateUpdate
    kMsgMapObjectSetup = 2357,        // pointer mapObject, pointer node, pointer owner, bool isOfMap
    kMsgEnterWorld = 2359,            // int objectId
    kMsgLeaveWorld = 2360,            // int objectId
    // uchar playerSlot, uint company, uint platoon, uint fireTeam, float3 position, float heading
    kMsgRequestRespawn = 2361,
    // string name, string file, float3 position, float4 orientation, float time, int placerId, int targetId,
    // float fuse, bool pooled
    kMsgExplosiveSetup = 2364,
    kMsgSetAgentAlert = 2369, // int humanId, bool alert
    // string model (not read), string name, float3 position, float4 orientation, bool usingWind, bool
    // usingEnvWind, float minForce, float maxForce, float minDir, float maxDir, float forcePeriod, float
    // dirPeriod, bool flag
    kMsgSoftBodySetup = 2371,
    // string name, int kind, string model, float3 position, float4 orientation, float useTime, uint
    // missionIndex, float fireDelay, float3 target (gas point of a security camera); for an advertisement
    // string name, string model, float3 position, float4 orientation, string zoneName, string textureName
    kMsgMissionObjectSetup = 2372,
    kMsgPlayerHumanDied = 2374, // int humanId
    kMsgPlayerSpawned = 2375,   // uchar playerSlot, int humanId
    kMsgBeginRespawn = 2376,    // uchar playerSlot, uint company, uint platoon, uint fireTeam

    kMsgDataFileBatch = 2462, // one data file object per payload
    kMsgModListBegin = 2463,
    kMsgCarriedMessage = 2464, // ushort messageId, ushort valueClassId, values of that class
    kMsgModListEnd = 2465,
    kMsgUnjournaled2466 = 2466, // never posted
    kMsgUnjournaled2467 = 2467, // never posted
    kMsgUnjournaled2468 = 2468, // never posted
    kMsgUnjournaled2470 = 2470, // never posted
    kMsgUnjournaled2472 = 2472, // never posted
    kMsgUnjournaled2473 = 2473, // never posted
    kMsgUnjournaled2474 = 2474, // never posted
    kMsgUnjournaled2475 = 2475, // never posted
    kMsgUnjournaled2476 = 2476, // never posted
    // string path, uint order, string title, string author, string support, string version
    kMsgModListEntry = 2477,
    kMsgLobbyEvent = 2479,        // uint code, values by code
    kMsgRoundTimeWarning = 2480,  // float secondsLeft
    kMsgRoundTimerSync = 2481,    // float hostTime, float timerStart, float accumulated
    kMsgRemoteCommand = 2484,     // int passwordHash, one string per word
    kMsgRemoteReply = 2485,       // one string per line
    kMsgLobbyPlayerBlock = 2486,  // char machine, uchar playerSlot, binary 16 bytes
    kMsgPlayerInfoArrived = 2487, // char machine, uchar playerSlot, bool false

    kMsgMissionBuilt = 2550, // ushort humanCount, [int observeeId]
    // string skyModel, bool fogPresent, uint red, uint green, uint blue, float layerRange, float layerHeight
    kMsgSetSky = 2554,
    kMsgSetFog = 2555, // bool present, uint red, uint green, uint blue, float near, float far, float density
    kMsgMissionReady = 2557,
    kMsgLockMission = 2558, // string missionName, [bool false]
    kMsgRoundStarted = 2560,
    kMsgMissionTransition = 2561,
    kMsgStartSynchTimer = 2562,
    kMsgCancelSynchTimer = 2563,
    kMsgSetHeatHaze = 2564, // bool present, float layerHeight, float layerRange, float strength
    kMsgStartPlay = 2565,
    kMsgWorldPopulated = 2566,
    kMsgWarmUpWorld = 2567,
    kMsgSetTeamPosition = 2568, // uchar team, uint company, uint platoon, uint fireTeam
    kMsgSetRulesText = 2569,    // string text
    kMsgSetSkillLevel = 2570,   // uchar level
    kMsgSetRound = 2571,        // uchar round
    kMsgSetColourRemap = 2572,  // string remapBitmap, string remapDefault

    kMsgShotNotice = 2650, // int shooterId, uchar weaponSlot, float3 direction, float distance
    // float3 position, float3 vector, uchar kind, uchar room, bool noGround, bool, float
    kMsgExplosionEffect = 2655,
    kMsgPlaySound = 2665,         // uint eventId, float levelDb, int pan
    kMsgPlayCommandSound = 2666,  // string eventName, string speaker
    kMsgSpawnNamedEffect = 2667,  // string effect, float3 position, float3 direction, ushort roomId
    kMsgSetWeather = 2668,        // int kind, float intensity, float wind, [float3 colour]
    kMsgLightningFlash = 2669,    // uchar strikeKind, char definition
    kMsgSetParticleDetail = 2670, // int level
    kMsgPrepareEffects = 2671,    // uint count, one string per effect
    // uchar mode, then floats by mode (1, 2: fadeTime, red, green, blue; 3: fadeTime, holdTime, fadeOutTime;
    // 4: red, green, blue, alpha, bool)
    kMsgFadeScreen = 2672,
    kMsgSetWeatherDirection = 2673, // float3 direction
    kMsgLoadSoundBank = 2674,       // string bank, bool missionBank
    kMsgUnloadSoundBank = 2675,     // string bank
    kMsgPlaySoundEmitter = 2676,    // float3 position, uint eventId, float levelDb
    kMsgStopSoundEmitter = 2677,    // float3 position, uint eventId
    kMsgPlayStream = 2678,          // string stream, float, bool, bool (last three unused)
    kMsgStopStream = 2679,          // string stream
    kMsgQueueSoundBank = 2680,      // string bank
    kMsgPlayStreamEmitter = 2681,   // float3 position, string stream, float unused
    kMsgStopStreamEmitter = 2682,   // float3 position, string stream
    kMsgPlayActorSound = 2683,      // uint eventId, float levelDb, int resourceOverride, int actorId
    kMsgPlayActorStream = 2684,     // string stream, float unused, bool unused, bool loop, int actorId
    kMsgLinkEmitterToObject = 2685, // float3 position, uint eventId, int objectId
    kMsgPrepareSoundBanks = 2686,

    kMsgFireRequest = 2750,        // int shooterId, uchar weaponSlot, float3 muzzle, float3 direction
    kMsgDetonateProjectile = 2751, // int projectileId, int instigatorId, int hitObjectId
    // int shooterId, uchar weaponSlot, float3 muzzle, float3 direction, float3 hitPoint, float3 hitNormal,
    // uint impactFlags
    kMsgShotImpact = 2752,
    // int shooterId, bool notify, uchar weaponSlot, float3 origin, float3 direction, int struckId, uint
    // partReference, float3 localPoint, float3 localNormal, int life (a human's spawn time, else 0)
    kMsgShotHit = 2753,
    kMsgShotMiss = 2754,            // int shooterId, uchar weaponSlot, float3 direction, bool lastPellet
    kMsgImpactDecal = 2755,         // float3 point, float3 normal, uint impactFlags
    kMsgStartFire = 2757,           // int humanId, ushort magazineCount, bool unlimitedAmmunition
    kMsgWeaponFired = 2759,         // int humanId
    kMsgWeaponStopped = 2760,       // int humanId
    kMsgRequestLaunch = 2761,       // int throwerId, uchar slot, float3 start, float3 direction, float speed
    kMsgSetPrimaryOrderMode = 2762, // uint company, uint platoon, uint fireTeam, int mode
    kMsgSetSecondaryOrderMode = 2763, // uint company, uint platoon, uint fireTeam, int mode
    // int targetId, int sourceId, float3 origin, float3 direction, char amount, float force, float3
    // hitPoint, float3 hitNormal, uint partReference, ushort kind
    kMsgDamage = 2766,
    kMsgUseObject = 2767,    // int humanId, int objectId, uchar phase (0 started, 1 completed, 2 broken off)
    kMsgPickUpObject = 2768, // int objectId, int userId
    kMsgRemoveCreatedObject = 2770, // int objectId
    kMsgRaiseTarget = 2772,         // int targetId
    kMsgPlayObjectAnimation = 2773, // int objectId, string animation
    kMsgDestroyObject = 2774,       // int objectId
    kMsgMemberOutOfAction = 2775,   // int humanId
    kMsgTeamVoice = 2776,           // int speakerId, int cue, float value, int secondId, int random
    kMsgOrderHoldDirection = 2779,  // uint company, uint platoon, uint fireTeam, float angle
    kMsgAddObjective = 2780,        // int key
    kMsgRemoveObjective = 2781,     // int key
    kMsgCompleteObjective = 2782,   // int key
    kMsgFailObjective = 2783,       // int key
    kMsgTriggerPlacedObject = 2786, // int objectId, int instigatorId
    // int humanId, uchar slot, float3 position, float4 orientation, int targetId, float timer
    kMsgRequestPlaceItem = 2787,
    kMsgSetRopeState = 2789,           // int humanId, bool onRope
    kMsgSetBlindAI = 2790,             // bool on
    kMsgReplenishInventory = 2791,     // int humanId, [uchar kind]
    kMsgGiveWeaponSet = 2793,          // int humanId, string weaponSet
    kMsgPlayerHumanLost = 2796,        // int humanId, int sourceId
    kMsgSetSecurityCameraState = 2797, // int cameraId, uchar state (bit 7: set by script)
    kMsgSetNobodyIsHurt = 2799,        // bool on

    kMsgSetVoiceLink = 2801,     // int humanId, bool on
    kMsgOperateDoor = 2802,      // int doorId, int userId, uchar mode (bit 0 open, bit 1 same room)
    kMsgManipulateObject = 2804, // int objectId, int userId, uchar phase
    kMsgEndStunRequest = 2808,   // int humanId
    // int humanId, 6 char current, 6 char maximum, bool dead, bool wounded, [short]
    kMsgSetDamageModel = 2809,
    kMsgFreezeWorld = 2811,        // bool freeze
    kMsgSetCinematicObject = 2812, // int objectId, bool on
    kMsgPlayCameraEntry = 2813,    // int cameraEntryId
    kMsgToggleScriptedCamera = 2814,
    kMsgStopHumanInput = 2815,     // int humanId
    kMsgCameraPath = 2817,         // int pathEntryId
    kMsgCameraRotate = 2818,       // float axisX, float axisY, float axisZ, float angle, float length
    kMsgCameraLookAt = 2819,       // float3 point
    kMsgCameraTrackObject = 2820,  // int objectId, float unused
    kMsgCameraReserved2821 = 2821, // never posted
    kMsgCameraZoom = 2822,         // float targetFovDegrees, float rateDegrees
    kMsgCameraFollowObject = 2823, // int objectId, float3 offset
    kMsgCameraReserved2824 = 2824, // never posted
    kMsgSetLetterbox = 2825,       // float restHeight, bool fade
    // int captionIndex, string text, float duration, uchar alignment, float red, float green, float blue,
    // ..., uint stringId as payload 11
    kMsgLetterboxText = 2826,
    kMsgFootstep = 2829,        // int humanId, bool rightFoot
    kMsgInventoryReady = 2830,  // int humanId
    kMsgAgentVoice = 2832,      // int humanId, ushort soundId
    kMsgBoardHelicopter = 2833, // int helicopterId, int humanId
    kMsgLeaveHelicopter = 2834, // int helicopterId, int humanId, float3 position, bool turn, float heading
    kMsgContinueHelicopterPath = 2835, // int helicopterId
    kMsgCameraPathSpline = 2836,       // int pathEntryId
    kMsgSetStunned = 2837,             // int humanId, bool stunned, [float startTime, float duration]
    // int humanId, int attackerId, float force, float3 hitPoint, float3 direction, uint partReference
    kMsgHitReport = 2838,
    kMsgSetHeading = 2839,              // int humanId, bool ledByAI, float heading
    kMsgHelicopterStartShooting = 2840, // int helicopterId
    kMsgHelicopterStopShooting = 2841,  // int helicopterId
    kMsgHelicopterTarget = 2842,        // int helicopterId, float3 point
    kMsgStartObjectAnimating = 2843,    // int objectId
    kMsgStopObjectAnimating = 2844,     // int objectId
    kMsgSetGesture = 2845,              // int humanId, uint gesture
    kMsgTriggerExplosive = 2846,        // int objectId
    kMsgDoorFused = 2847,               // int doorId (welded shut)
    kMsgHumanKilled = 2848,             // int humanId, int killerId
    kMsgCreateSpawnPool = 2849,         // string pool, uchar size
    kMsgAddPoolHuman = 2850,            // string pool, int objectId, object ActorData, string weaponSetFile
    // int humanId, string gameSet, float3 position, float heading, uint company, uint platoon, uint
    // fireTeam, uint member, bool placedWithoutRoom, int spawnTime
    kMsgReuseHuman = 2851,
    kMsgReturnToPool = 2852,           // int objectId
    kMsgUnlockDoor = 2853,             // int doorId
    kMsgLockDoor = 2854,               // int doorId
    kMsgCreateProjectilePool = 2855,   // uchar size, string file
    kMsgCreateExplosivePool = 2856,    // uchar size, string file
    kMsgCreatePooledProjectile = 2857, // string file, int objectId
    kMsgCreatePooledExplosive = 2858,  // string file, int objectId
    // int projectileId, float3 start, float3 velocity, float time, int ownerId, ushort roomId
    kMsgLaunchProjectile = 2859,
    // int objectId, float3 position, float4 orientation, float time, int placerId, int targetId, float fuse
    kMsgPlaceExplosive = 2860,
    kMsgFurlRope = 2861,             // int objectId, bool furl
    kMsgPressScope = 2862,           // int humanId, bool pressed
    kMsgActionEvent = 2863,          // int humanId, int eventBit, values by event
    kMsgSetFireMode = 2866,          // int humanId, uchar mode
    kMsgSetBodyYaw = 2867,           // int humanId, float yaw
    kMsgSetAimPitch = 2868,          // int humanId, float pitch
    kMsgSetAimYaw = 2869,            // int humanId, float yaw
    kMsgSetFacing = 2870,            // int humanId, float3 direction
    kMsgSetAim = 2871,               // int humanId, float3 direction
    kMsgSetPosition = 2872,          // int humanId, float3 position, ushort roomId, bool placeProxy
    kMsgSetStance = 2874,            // int humanId, uint stance
    kMsgSetSpeed = 2876,             // int humanId, uint speedBits
    kMsgReturnCaptureObject = 2877,  // int objectId, bool returned
    kMsgRequestAction = 2878,        // int humanId, bool pressed, int targetId
    kMsgRequestItemUse = 2879,       // int humanId, bool pressed
    kMsgRequestFire = 2880,          // int humanId, bool pressed
    kMsgCaptureReturnWarning = 2881, // int objectId
    kMsgRequestPeekLeft = 2883,      // int humanId, bool pressed
    kMsgRequestPeekRight = 2884,     // int humanId, bool pressed
    kMsgRequestForward = 2885,       // int humanId, bool pressed
    kMsgRequestBackward = 2886,      // int humanId, bool pressed
    kMsgRequestLeft = 2887,          // int humanId, bool pressed
    kMsgRequestRight = 2888,         // int humanId, bool pressed
    kMsgSetForwardAxis = 2889,       // int humanId, float value
    kMsgSetSideAxis = 2890,          // int humanId, float value
    kMsgRequestClimb = 2891,         // int humanId, bool pressed
    kMsgSetAlertness = 2892,         // int humanId, uint alertness
    kMsgHoldPosition = 2893,         // int humanId, bool posture
    kMsgReleaseCoverPoint = 2894,    // int humanId
    kMsgTakeCoverPoint = 2895,       // int humanId, ushort roomId, uint pointId
    kMsgPlayerHumanOut = 2896,       // int humanId
    kMsgSmoothOperateDoor = 2899,    // int manipulatorId, int doorId, uchar operation

    kMsgSetDoorAngle = 2900,     // int doorId, uchar mode, float angle
    kMsgRequestOpenDoor = 2901,  // int humanId, bool pressed
    kMsgRequestCloseDoor = 2902, // int humanId, bool pressed
    kMsgToggleScope = 2903,      // int humanId
    kMsgCinematicBegin = 2904,
    kMsgCinematicEnd = 2905,
    kMsgStartFireLoop = 2906, // int humanId
    kMsgStopFireLoop = 2907,  // int humanId
    kMsgScopeOverlay = 2908,  // int humanId, bool on
    // int humanId, float3 position, float heading, uint fireTeam, uint member, int spawnTime
    kMsgReusePlayerHuman = 2909,
    kMsgSetSpeedFactor = 2910,       // int humanId, float factor
    kMsgSyncCameraSweep = 2911,      // int cameraId, float phase
    kMsgSetInsertionZone = 2912,     // int scriptId
    kMsgClearMemberMarks = 2913,     // object FireTeamPosition
    kMsgSetMotionRequest = 2914,     // int humanId, uint request
    kMsgDetonateSmoke = 2915,        // int projectileId
    kMsgSetCameraBlind = 2916,       // int cameraId, bool blind
    kMsgPlayBodyMotion = 2917,       // int humanId, ushort motionId, bool loop, bool fromEnd
    kMsgZoomChanged = 2918,          // int humanId, bool zoomed
    kMsgRequestSwitchItem = 2919,    // int humanId
    kMsgRequestSwitchWeapon = 2920,  // int humanId
    kMsgItemFinished = 2921,         // int humanId
    kMsgRequestReload = 2922,        // int humanId
    kMsgThrowItem = 2923,            // int humanId, uint kind, float3 point, float3 direction
    kMsgSpecialVisionChanged = 2924, // int humanId, bool on
    kMsgSensorBlip = 2925,           // int humanId
    kMsgSensorCamera = 2927,         // int cameraId
    // int humanId, int sourceId, float3 cloudPosition, uchar level, float innerRadius, float middleRadius,
    // float outerRadius, float duration
    kMsgGasExposure = 2928,
    // float3 position, ushort roomId, float innerRadius, float middleRadius, float outerRadius, float
    // holdTime, float rampTime, int sourceId, int attachedId
    kMsgReleaseGas = 2929,
    kMsgRequestCameraGas = 2930, // int cameraId, int humanId
    kMsgReleaseCameraGas = 2931, // int cameraId, int humanId
    kMsgFuseDoor = 2932,         // int doorId
    kMsgScreenMarker = 2933,     // uint index, float x, float y, float fill, bool alternateIcon
    kMsgSetLaserBeam = 2934,     // int objectId, float length, ushort roomId, bool hit
    kMsgIgniteProjectile = 2935, // int projectileId
    kMsgSetHostageState = 2936,  // int humanId, uint state
    // int objectId, float3 position, float4 rotation, float3 velocity, ushort roomId
    kMsgPlaceCaptureObject = 2937,
    kMsgKillObject = 2938, // int objectId
    kMsgMenuKey = 2950,    // bool pressed (acts on false)

    kMsgVoiceCue = 3050,             // int speakerId, int cue
    kMsgSetHudVisible = 3052,        // uchar playerIndex, [bool shown]
    kMsgOrderClearRoom = 3053,       // int breachMethod, [int humanId] (gives the order)
    kMsgOrderClearRoomSearch = 3054, // int breachMethod, [int humanId]
    kMsgOrderClearRoomFlash = 3055,  // int breachMethod, [int humanId]
    kMsgOrderClearRoomFrag = 3056,   // int breachMethod, [int humanId]
    kMsgOrderMemberUseDoor = 3057,   // [int humanId]
    kMsgUiForward3058 = 3058,        // never posted; for the front-most screen
    kMsgUiForward3059 = 3059,        // never posted; for the front-most screen
    kMsgUiForward3060 = 3060,        // never posted; for the front-most screen
    kMsgTeamVoiceCue = 3061,         // int leaderId, int cue
    kMsgCaptureKey = 3062,           // int keyCode, bool pressed
    kMsgSwitchFireMode = 3063,       // int humanId, bool pressed
    kMsgStartHudTimer = 3064,        // float seconds
    kMsgToggleSquadHold = 3065,      // int objectId, bool pressed
    kMsgToggleOrbitCamera = 3068,
    kMsgOrderTakeCover = 3069, // pointer ladder
    // uint stringId (0xFFFFFFFF: text follows), [string text], [float duration], [uint prefixId]
    kMsgShowHudText = 3070,
    kMsgSendChatLine = 3071, // string text, uchar playerSlot
    // uint stringId (0xFFFFFFFF: use text), string text, uchar senderSlot, uchar addresseeSlot, uchar kind
    kMsgChatLine = 3072,
    kMsgResetHud = 3075,
    kMsgDoorBattered = 3076,     // float3 position
    kMsgFreezeRoundTimer = 3077, // float seconds (negative: unfreeze)
    kMsgSetCounter = 3079,       // int kind, int value
    // uint stringId (0xFFFFFFFF: text follows), [string text], [float duration], [uint prefixId]
    kMsgShowHint = 3080,
    kMsgToggleCameraAttach = 3091, // bool pressed (acts on false)
    kMsgCameraReserved3092 = 3092, // never posted
    kMsgRecentreCamera = 3093,     // bool pressed (acts on false)
    kMsgTeamEvent = 3096,          // uint company, uint platoon, uint fireTeam, uint kind
    kMsgToggleScoreboard = 3098,   // bool pressed (no default key)
    // uint stringId (0xFFFFFFFF: use text), string text, float seconds, [uint prefixId, int player]
    kMsgShowTimedText = 3099,

    kMsgClearOrderPrompt = 3100,       // [int player]
    kMsgShowOrderPrompt = 3101,        // int kind, uint optionMask, int player
    kMsgOpenOrderMenu = 3102,          // [int player]
    kMsgCloseOrderMenu = 3103,         // [bool pressed, int player]
    kMsgToggleAssaultRecon = 3104,     // int objectId, bool pressed
    kMsgEnemyVoiceCue = 3105,          // int speakerId, int type
    kMsgToggleFirstPersonModel = 3115, // bool pressed
    kMsgCloseAdvancedOrders = 3118,    // [bool pressed, int player]
    kMsgChatMacro0 = 3119,             // bool pressed
    kMsgChatMacro1 = 3120,             // bool pressed
    kMsgChatMacro2 = 3121,             // bool pressed
    kMsgChatMacro3 = 3122,             // bool pressed
    kMsgOpenAdvancedOrders = 3124,     // bool pressed, [int player]
    kMsgOrderMoveTo = 3125,            // float3 point
    kMsgOrderEntryPoint = 3126,        // uint zoneId, uint pointIndex
    kMsgOrderGrenade = 3127,           // float3 point, uchar grenadeType, [int humanId]
    kMsgOrderSuppress = 3128,          // float3 point
    kMsgUiForward3129 = 3129,          // never posted; for the front-most screen
    kMsgUiForward3130 = 3130,          // never posted; for the front-most screen
    kMsgOrderMemberOpenDoor = 3134,    // [int humanId]
    kMsgUiForward3136 = 3136,          // never posted; for the front-most screen
    kMsgVoiceData = 3139,              // uchar speakerSlot, uint sequence, binary block
    kMsgSetSpeaker = 3140,             // uchar speakerSlot (255: none)
    kMsgRequestVoiceFloor = 3141,      // uchar playerSlot, bool talk
    kMsgSpectateNext = 3142,           // [int keyCode, bool pressed, int player]
    kMsgSpectatePrevious = 3143,       // [int keyCode, bool pressed, int player]
    kMsgNextInsertionZone = 3145,      // [int keyCode, bool pressed, int player]
    kMsgPreviousInsertionZone = 3146,  // [int keyCode, bool pressed, int player]
    kMsgConfirmRespawn = 3147,         // [int keyCode, bool pressed, int player]
    kMsgOrderUseObject = 3148,         // int objectId
    kMsgSetDesignatedTarget = 3149,    // int objectId
    kMsgSetStateVector = 3150,         // float3 vector
    kMsgNextSecurityCamera = 3151,     // int humanId, [bool pressed]
    kMsgPreviousSecurityCamera = 3152, // int humanId, [bool pressed]
    kMsgChatArrived = 3160,            // uchar playerSlot
    kMsgOperateSecurityCamera = 3163,  // int humanId, bool pressed
    kMsgToggleHostageHold = 3166,      // int objectId, bool pressed
    kMsgToggleAllHold = 3167,          // int objectId, bool pressed
    kMsgChatToAll = 3168,              // bool pressed
    kMsgChatToTeam = 3169,             // bool pressed
    kMsgChatWhisper = 3170,            // bool pressed
    kMsgChatReply = 3171,              // bool pressed
    kMsgHudForegroundColour = 3172,    // uint 0xAARRGGBB
    kMsgHudBackgroundColour = 3173,    // uint 0xAARRGGBB
    kMsgHudForegroundAlpha = 3174,     // uint 0..255
    kMsgHudBackgroundAlpha = 3175,     // uint 0..255
    kMsgEnterChat = 3176,              // int keyCode
    kMsgToggleHud = 3177,
    kMsgObjectLinked = 3178,       // int objectId
    kMsgObjectUnlinked = 3179,     // int objectId
    kMsgUiValueChanged = 3180,     // ushort childId
    kMsgHostageAttached = 3181,    // uchar playerSlot, bool attached
    kMsgHostageHoldState = 3183,   // uchar playerSlot, bool go
    kMsgRequestHostageHold = 3184, // uchar playerSlot
    kMsgMultiplayerCry = 3185,     // int humanId, int type (0 killed, 1 hit)
    kMsgUiBackKey = 3186,
};
