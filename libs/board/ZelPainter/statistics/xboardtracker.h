#pragma once

#include "statistics/buriedpointmanager.h"

namespace ZelPainterBase {
class ZelGraphicsViewBase;
} // namespace ZelPainterBase

/**
 * Hands what input, selection and pictures report of an X board to the board's own statistics, which a host can
 * replace. Owned by the scene.
 */
class XBoardTracker : public BuriedPointManager
{
public:
    explicit XBoardTracker(ZelPainterBase::ZelGraphicsViewBase *board);

    void restartTimer() override;
    void trackBlackboardDrawing(QMap<QString, QVariant> params) override;
    void trackUseEraser() override;
    void trackTextToUse(QMap<QString, QVariant> params) override;
    void trackTwoFingersSelect(int itemType, quint16 shapeCode) override;
    void trackUseSecondEditTool(int itemType, int operation, const QMap<QString, QVariant> &extra,
                                quint16 shapeCode) override;
    void trackUseClick() override;
    void trackUseSelect(int chooseType) override;
    void trackRemovePictureBackground(QMap<QString, QVariant> params) override;
    void trackDeleteReturnPicture(QMap<QString, QVariant> params) override;
    void trackImageUploadOperation(const QString &imageScene, int imageNumber) override;

private:
    void track(int eventType, QMap<QString, QVariant> params) const;

    const QPointer<ZelPainterBase::ZelGraphicsViewBase> m_board;
};
