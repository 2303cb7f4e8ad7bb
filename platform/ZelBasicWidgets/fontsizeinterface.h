#pragma once

/** What every widget for choosing a size offers to its popup, a writing pad's keys among it. */
class FontSizeInterface
{
public:
    virtual ~FontSizeInterface() = default;

    virtual void nextWritePadSelect() = 0;
    virtual void backWritePadSelect() = 0;
    virtual void sureWritePadSelect() = 0;
    virtual int getCurrentIndex() = 0;
    virtual void setCurrenIndex(int index) = 0;
    /** The size that the writing pad has marked, -1 without one. */
    virtual int getCurrentWritePadSelect() = 0;
    virtual void resetWritePadSelect() = 0;
};
