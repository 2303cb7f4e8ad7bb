#pragma once

/** Switches between the two ways in which small boards get their records. Any thread may ask. */
class MoleDataManagerLi
{
public:
    /** True: small boards keep their records with this class and get only what is new. */
    static bool getMoleIncrementSwitchLocalThenNet();
    static void setMoleIncrementSwitchLocalThenNet(bool on);
    /** The host sets it while it shows an X board. */
    static bool getUsingBlackBoardNew();
    static void setUsingBlackBoardNew(bool on);
};
