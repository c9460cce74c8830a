#include "extras/settings/IniLibrary.h"

#include "TempFolder.h"

#include <csignal>

#include <gtest/gtest.h>
#include <sys/resource.h>

using namespace inifile;

static const char *const NAME = "Pelto.ini";

class IniLibrary : public testing::Test {
protected:
    INIStructure Read(const std::string &text) {
        folder.Write(NAME, text);
        INIStructure settings;
        EXPECT_TRUE(INIFile(NAME).read(settings));
        return settings;
    }
    std::string Written(const INIStructure &settings, bool prettyPrint = false) {
        INIWriter writer(NAME);
        writer.prettyPrint = prettyPrint;
        EXPECT_TRUE(writer << settings);
        return folder.Read(NAME);
    }
    TempFolder folder;
};

TEST_F(IniLibrary, ReadsLines) {
    const struct {
        const char *text, *section, *key, *value;
    } cases[] = {
        { "[a]\nk=v", "a", "k", "v" },
        { "[ a ]\r\n\t k = v w \r\n", "a", "k", "v w" },
        { "[a]b]\nk=v", "a]b", "k", "v" },
        { "[a] ; [b]\nk=v", "a", "k", "v" },
        { "[a]\nk=v ; no comment", "a", "k", "v ; no comment" },
        { "[a]\nk\\=l=v=w", "a", "k=l", "v=w" },
        { "[a]\nk=v\n[b]\nk=x\n[a]\nk=w", "a", "k", "w" },
        { "[a]\n[b;c]=v", "a", "[b;c]", "v" },
        { "x=y\n[a]\n;k=x\nk=v\nnonsense", "a", "k", "v" },
    };
    for(const auto &c : cases) {
        const INIStructure settings = Read(c.text);
        EXPECT_EQ(settings.get(c.section).get(c.key), c.value) << c.text;
        EXPECT_EQ(settings.get(c.section).size(), 1u) << c.text;
    }
    EXPECT_FALSE(Read("[a]\nKey=v").get("a").has("key"));
    EXPECT_TRUE(Read("[empty]").has("empty"));
    INIStructure settings = Read("[a]");
    EXPECT_FALSE(INIFile("none.ini").read(settings));
    EXPECT_EQ(settings.size(), 0u);
    EXPECT_FALSE(INIFile("").read(settings));
}

TEST_F(IniLibrary, MapKeepsItsOrder) {
    INISection section;
    for(const char *key : { "c", " a ", "b", "d" })
        section[key] = "1";
    EXPECT_TRUE(section.remove("a"));
    EXPECT_FALSE(section.remove("a"));
    section["d"] = "2";
    std::string text;
    for(const auto &[key, value] : section)
        text += key + value;
    EXPECT_EQ(text, "c1b1d2");
}

TEST_F(IniLibrary, MakesANewFile) {
    INIStructure settings;
    settings["a"]["k=l"] = " v ";
    settings["a"]["m"] = "w";
    settings["empty"];
    settings["b"]["k"] = "x";
    EXPECT_EQ(Written(settings), "[a]\nk\\=l=v\nm=w\n[empty]\n[b]\nk=x");
    std::filesystem::remove(NAME);
    EXPECT_EQ(Written(settings, true), "[a]\nk\\=l = v\nm = w\n\n[empty]\n\n[b]\nk = x");
}

static const char *const EDITED = "; my settings\n"
                                  "\n"
                                  "[Graphics]\n"
                                  "  Width =  640\n"
                                  "; the height follows\n"
                                  "Height=480\n"
                                  "\n"
                                  "[Old]\n"
                                  "\n"
                                  "; a thought\n"
                                  "Gone=1\n"
                                  "[Sound]\n"
                                  "Volume=7\n";

TEST_F(IniLibrary, LeavesAnUnchangedFileAlone) { EXPECT_EQ(Written(Read(EDITED)), EDITED); }

TEST_F(IniLibrary, ChangesValuesInPlace) {
    INIStructure settings = Read(EDITED);
    settings["Graphics"]["Width"] = "1280";
    settings["Graphics"]["Height"] = "720";
    settings["Graphics"]["New"] = "yes";
    settings.remove("Old");
    settings["Sound"].remove("Volume");
    settings["Sound"]["Radio"] = "2";
    settings["Keys"]["Jump"] = "space";
    EXPECT_EQ(Written(settings, true), "; my settings\n"
                                       "\n"
                                       "[Graphics]\n"
                                       "  Width =  1280\n"
                                       "; the height follows\n"
                                       "Height= 720\n"
                                       "New = yes\n"
                                       "\n"
                                       "; a thought\n"
                                       "[Sound]\n"
                                       "Radio = 2\n"
                                       "\n"
                                       "[Keys]\n"
                                       "Jump = space");
}

TEST_F(IniLibrary, AddsAKeyOnceToASectionThatComesTwice) {
    INIStructure settings = Read("[a]\nk=1\n[b]\n[a]\nl=2");
    settings["a"]["m"] = "3";
    EXPECT_EQ(Written(settings), "[a]\nk=1\nm=3\n[b]\n[a]\nl=2");
}

TEST_F(IniLibrary, AFullDiskCostsNothing) {
    INIStructure settings = Read(EDITED);
    settings["Sound"]["Volume"] = "9";
    signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit full = { 20, before.rlim_max };
    setrlimit(RLIMIT_FSIZE, &full); // bytes that a file may have
    const bool isWritten = INIWriter(NAME) << settings;
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_FALSE(isWritten);
    EXPECT_EQ(folder.Read(NAME), EDITED);
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator("."), {}), 1); // nothing left beside it
}
