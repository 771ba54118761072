#pragma once

#include "common/code/onlineservice/link/JVMessageNames.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

// Records sent by the service. Fields named only by a number aren't used by this client.

// A room or a session: the service calls both groups.
struct JVGroupRecord {
    bool isFull = false; // otherwise, the fields after players are empty
    std::string name;
    int id = 0;
    int server = 0; // holds the group; all requests about it go there
    int value4 = 0, value5 = 0;
    int value6 = 0;
    std::string text7, text8;
    std::string product;
    std::vector<std::byte> info; // published by its host
    int value11 = 0;
    int places = 0, players = 0;
    int value14 = 0, value15 = 0;
    std::string text16, text17, text18, text19;
};

struct JVLobbyPlayer {
    std::string name;
    bool flag = false;
    std::vector<int> groups; // all of the player's, or only the one just entered
    int server = 0;
    std::string outerAddress, innerAddress;
    int shortA = 65535;
    std::vector<std::byte> block; // the player's addresses
    bool isNew = false;           // has just joined; otherwise, was there before us
    int shortB = 0;
};

struct JVLobbyEntry { // part of lobby event 71
    std::string name;
    std::vector<int> values;
};

// Records of the clan service, numbered after its replies.
struct JVClanDate {
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0; // local time
};

struct JVClanRecord1896 {
    int clan = 0; // -1 if the service can't be reached
    int value3 = 0, value1 = 0, value4 = 0;
    int role = 0;
    std::string name, shortName;
    std::int64_t number8 = 0;
    std::string text8;
};

struct JVClanRecord1803 {
    std::string text1, text2;
    int value3 = 0;
    std::string text4, text5, text6, text7;
    std::span<const std::byte> picture;
    int value8 = 0, value9 = 0;
    JVClanDate date10, date11;
    int value12 = 0;
};

struct JVClanRecord1904 {
    std::string text2;
    int value1 = 0;
    std::string text3, text4;
    int value6 = 0, value5 = 0, value7 = 0;
};

struct JVClanRecord1906 {
    int value1 = 0;
    std::string text2, text3;
    int value4 = 0, value5 = 0;
};

struct JVClanRow1797 {
    int value1 = 0;
    JVClanDate date2;
    std::string text3;
};

struct JVClanRow1801 {
    int value1 = 0, value2 = 0, value3 = 0;
    JVClanDate date4, date5;
    std::string text6, text7;
    int value8 = 0;
};

struct JVClanRow1802 {
    std::string text1;
    int value2 = 0;
    std::string text3, text4;
    int value5 = 0, value6 = 0;
};

struct JVClanRow1804 {
    int value1 = 0;
    std::string text2;
    int value4 = 0, value3 = 0, value5 = 0;
    JVClanDate date6, date7;
    int value8 = 0;
};

struct JVClanRow1840 {
    int kind = 0, subKind = 0;
    int value3 = 0, value4 = 0, value5 = 0;
    std::string text6, text14, text9, text16, text17;
    int value8 = 0, value12 = 0, value13 = 0;
    std::int64_t number11 = 0;
    std::uint8_t value15 = 0;
};
