#pragma once

#include <QElapsedTimer>
#include <QMap>
#include <QObject>
#include <QPointer>
#include <QString>
#include <QVariant>

class ZelGraphicsView;

/**
 * Reports what the user does on a classic board as usage events; on X boards a subclass does. Owned by the scene;
 * input, selection and picture code call it on the GUI thread. Each call sends at most one event.
 */
class BuriedPointManager : public QObject
{
public:
    /** What was done to a selected item. */
    enum SecondaryEditorType : int {
        EditColor = 0x00,
        EditFillColor = 0x01,
        EditMatting = 0x6E,
        EditLock = 0x6F,
        EditUnlock = 0x70,
        EditLockSize = 0x71,
        EditUnlockSize = 0x72,
        EditCopy = 0x73,
        EditDelete = 0x74,
        EditScaleByCorner = 0x75,
        EditScaleByGesture = 0x76,
        EditDragAnchor = 0x77,
        EditRotate = 0x78,
        EditUnfold = 0x79,
        EditFold = 0x7A,
        EditLineStyle = 0x7B,
        EditLineWidth = 0x7C,
        EditFontSize = 0x7D,
        EditBringToFront = 0x80,
        EditSendToBack = 0x81
    };
    /** The shape code of an item that is not from the shape catalogue. */
    static const quint16 NoShapeCode = 0xFFFF;

    explicit BuriedPointManager(ZelGraphicsView *owner);

    /** The eraser went down: its time counts from here. */
    virtual void restartTimer() { m_elapsed.restart(); }
    /** 0 small, 1 middle, 2 large, 3 whole board. */
    void setEraseSize(quint32 size) { m_eraseSize = size; }
    /** 0 eraser, 1 back of the hand, 2 whole board. */
    void setEraseType(quint32 type) { m_eraseType = type; }
    /** The stroke just drawn became a shape of the type below. */
    void setRecognisedShape(bool recognised) { m_recognisedShape = recognised; }
    void setRecognisedItemType(quint32 type) { m_recognisedItemType = type; }

    virtual void trackBlackboardDrawing(QMap<QString, QVariant> params);
    virtual void trackUseEraser();
    virtual void trackTextToUse(QMap<QString, QVariant> params);
    virtual void trackTwoFingersSelect(int itemType, quint16 shapeCode);
    virtual void trackUseSecondEditTool(int itemType, int operation, const QMap<QString, QVariant> &extra,
                                        quint16 shapeCode);
    virtual void trackUseClick();
    /** 0 selection tool, 1 for the moment, 2 two fingers. */
    virtual void trackUseSelect(int chooseType);
    virtual void trackRemovePictureBackground(QMap<QString, QVariant> params);
    virtual void trackDeleteReturnPicture(QMap<QString, QVariant> params);
    virtual void trackImageUploadOperation(const QString &imageScene, int imageNumber);

protected:
    /** A shape that was just recognised answers in place of the given type: first with its own, then as several. */
    int takeItemType(int itemType);
    bool isRecognisedShape() const { return m_recognisedShape; }
    quint32 eraseSize() const { return m_eraseSize; }
    /** The next erasure is one by the eraser, unless it says otherwise. */
    quint32 takeEraseType();

private:
    void addClassroomInfo(QMap<QString, QVariant> &params) const;

    QElapsedTimer m_elapsed;
    bool m_recognisedShape = false;
    quint32 m_recognisedItemType = 0;
    quint32 m_eraseSize = 0;
    quint32 m_eraseType = 0;
    QPointer<ZelGraphicsView> m_owner;
};
