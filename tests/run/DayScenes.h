#pragma once

// What people do on a day in the town, each some five seconds long. Every scene leaves him on foot or lets the next one
// put him where it begins; keys that were held are let go.
struct DayScene {
    const char *name;
    const char *script;
};

inline const DayScene dayScenes[] = {
    { "walks", "stand -62 40 10 90\n"
               "hold W\nwait 1200\nmouse 300 0\nhold LSHIFT\nwait 1200\nkey SPACE\nwait 700\nrelease LSHIFT\n"
               "mouse -700 20\nwait 500\nrelease W\nkey C\nwait 300\nkey C\n" },
    { "drives", "drive 140 204 98 9 270\n"
                "hold W\nwait 2000\nkey D 350\nwait 1000\nrelease W\nkey SPACE 500\nkey S 600\nkey V\n"
                "wait 100\nkey V\nkey F\nwait 1500\n" },
    { "rides", "drive 191 -88 60 9 180\n"
               "hold W\nwait 2500\nkey A 400\nwait 1000\nrelease W\nkey F\nwait 1000\n" },
    { "sails", "drive 160 0 252 6 270\n"
               "hold W\nwait 2500\nkey A 900\nrelease W\nkey F\nhold W\nwait 1500\nrelease W\n" },
    { "flies", "drive 199 -60 60 80 0\n"
               "hold W\nwait 2500\nhold UP\nwait 1500\nrelease UP\nkey A 900\nrelease W\n"
               "stand -62 40 9 90\nkey F\nwait 1500\n" },
    { "fights", "stand -80 92 9 0\ndebug Player|A weapon of each kind\n"
                "debug People|Crowd ahead that goes its ways\nwait 300\nclick left 900\nscroll 1\nclick left 700\n"
                "scroll 1\nwait 300\nclick left 900\nscroll -1\ndebug People|Everybody fights the next one\n"
                "wait 1000\nmouse 500 0\nclick left 1200\n" },
    { "is hunted", "drive 143 204 98 9 270\ndebug Traffic|Four stars\n"
                   "hold W\nwait 3000\nkey D 400\nwait 1000\nrelease W\nkey F\nwait 1200\n"
                   "debug Player|Is arrested\nwait 7000\n" },
    { "dies", "stand -62 40 10 90\ndebug Weapons|All fires and explosions at once\nwait 900\n"
              "debug Player|Dies\nwait 8000\n" },
    { "works", "stand 313 96 9 0\ndebug Places|$10000\ndebug Spawn|Thirty cars ahead\n"
               "debug Traffic|An ambulance comes here\ndebug Traffic|A fire engine comes here\nwait 2000\n"
               "debug Spawn|Crash test before the camera\nwait 1500\n" },
    { "looks back", "stand -62 40 10 90\nkey W 1000\nkey F1\nwait 1200\nkey F1\nwait 300\n" },
    { "sleeps", "debug Traffic|No stars\nstand 574 52.5 9.4 -90\nwait 700\nkey W 1300\nwait 1600\n"
                "key UP\nwait 130\nkey ENTER\nwait 830\nkey ENTER\nwait 1530\n"
                "key ENTER\nwait 300\n" },
    { "comes back", "key ESC\nwait 700\nkey DOWN\nwait 130\nkey ENTER\nwait 830\nkey DOWN\nwait 130\nkey ENTER\n"
                    "wait 830\nkey ENTER\nwait 830\nkey DOWN\nwait 130\n"
                    "key ENTER\nwait 3000\n" },
    { "tidies up", "key ESC\nwait 700\nkey DOWN\nwait 130\nkey ENTER\nwait 830\nkey DOWN\nwait 130\nkey DOWN\n"
                   "wait 130\nkey ENTER\nwait 830\nkey UP\nwait 130\nkey UP\nwait 130\nkey ENTER\nwait 830\n"
                   "key DOWN\nwait 130\nkey ENTER\nwait 1530\nkey ENTER\nwait 830\nkey ESC\nwait 830\n"
                   "key ESC\nwait 300\n" }, // the next round sleeps in the same place
};
