#pragma once

// What people do on a day in the town, each some ten seconds long. Every scene leaves him on foot or lets the next one
// put him where it begins; keys that were held are let go.
struct DayScene {
    const char *name;
    const char *script;
};

inline const DayScene dayScenes[] = {
    { "walks", "stand -62 40 10 90\n"
               "hold W\nwait 2500\nmouse 300 0\nhold LSHIFT\nwait 2500\nkey SPACE\nwait 900\nrelease LSHIFT\n"
               "mouse -700 20\nwait 1500\nrelease W\nkey C\nwait 400\nkey C\nwait 300\n" },
    { "drives", "drive 140 204 98 9 270\n"
                "hold W\nwait 2500\nkey D 350\nwait 2000\nkey A 500\nwait 1500\nrelease W\nkey SPACE 700\n"
                "key S 1200\nkey V\nwait 300\nkey V\nkey F\nwait 1800\n" },
    { "rides", "drive 191 -88 60 9 180\n"
               "hold W\nwait 3000\nkey A 400\nwait 2500\nkey D 900\nwait 2000\nrelease W\nkey F\nwait 1500\n" },
    { "sails", "drive 160 0 252 6 270\n"
               "hold W\nwait 4000\nkey A 1200\nwait 2500\nrelease W\nkey F\nhold W\nwait 2500\nrelease W\n" },
    { "flies", "drive 199 -60 60 80 0\n"
               "hold W\nwait 4000\nhold UP\nwait 2500\nrelease UP\nkey A 900\nwait 2500\nrelease W\nwait 1500\n"
               "stand -62 40 9 90\nkey F\nwait 1800\n" },
    { "fights", "stand -80 92 9 0\ndebug Player|A weapon of each kind\n"
                "debug People|Crowd ahead that goes its ways\nwait 600\nclick left 1500\nscroll 1\nclick left 900\n"
                "scroll 1\nwait 300\nclick left 1500\nscroll -1\ndebug People|Everybody fights the next one\n"
                "wait 2500\nmouse 500 0\nclick left 2000\n" },
    { "is hunted", "drive 143 204 98 9 270\ndebug Traffic|Four stars\n"
                   "hold W\nwait 6000\nkey D 400\nwait 3500\nrelease W\nkey F\nwait 2500\n"
                   "debug Player|Is arrested\nwait 8000\n" },
    { "dies", "stand -62 40 10 90\ndebug Weapons|All fires and explosions at once\nwait 2500\n"
              "debug Player|Dies\nwait 9000\n" },
    { "works", "stand 313 96 9 0\ndebug Places|$10000\ndebug Spawn|Thirty cars ahead\nwait 4000\n"
               "debug Traffic|An ambulance comes here\ndebug Traffic|A fire engine comes here\nwait 4000\n"
               "debug Spawn|Crash test before the camera\nwait 2500\n" },
    { "looks back", "stand -62 40 10 90\nkey W 1500\nkey F1\nwait 2500\nkey F1\nwait 500\n" },
    { "sleeps", "debug Traffic|No stars\nstand 574 52.5 9.4 -90\nwait 700\nkey W 1300\nwait 1600\n"
                "key UP\nwait 130\nkey ENTER\nwait 830\nkey DOWN\nwait 130\nkey ENTER\nwait 1530\n"
                "key ENTER\nwait 300\n" },
    { "comes back", "key ESC\nwait 700\nkey DOWN\nwait 130\nkey ENTER\nwait 830\nkey DOWN\nwait 130\nkey ENTER\n"
                    "wait 830\nkey UP\nwait 130\nkey UP\nwait 130\nkey ENTER\nwait 830\nkey DOWN\nwait 130\n"
                    "key ENTER\nwait 3000\n" },
};
