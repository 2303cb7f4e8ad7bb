#pragma once

#include <QGraphicsScene>
#include <QHash>
#include <QMap>
#include <QPointer>

#include <tuple>

class RulerGaugeToolBaseItem;
class RulerGaugeToolMoleData;
class RulerGaugeToolWidget;

namespace ZelPainterBase {
class ZelPainter;
} // namespace ZelPainterBase

/**
 * The open measuring tools and their link to everything outside: the other participants, the board below, voice
 * control and statistics. Made and owned by the overlay. GUI thread only.
 */
class RulerGaugeToolScene : public QGraphicsScene
{
    Q_OBJECT

public:
    explicit RulerGaugeToolScene(RulerGaugeToolWidget *parent);
    ~RulerGaugeToolScene() override;

    /** Opens a tool for everybody, or tells why not. */
    std::tuple<bool, QString> createRulerGaugeAsTool(int type);
    /** Closes a tool for everybody. The id is a copy, since the tool's own goes with it. */
    void closeTool(QString id);
    /** Removes all tools here, and only here. */
    void clearTools();
    void setAuthority(bool authority);
    /** Brings tools up again that stick out below. */
    void resetVisibleRect();

    // For the tools
    bool raiseTool(RulerGaugeToolBaseItem *tool);
    /** Sends nothing when the record is empty. */
    void sendToolData(const QString &id, const QByteArray &record);
    bool canCloseTool() const;
    void showMessage(const QString &text);
    QPointF sceneToGlobal(QPointF point) const;
    /** The board on which a tool draws that is pressed here, or null. */
    ZelPainterBase::ZelPainter *findBoardAt(QPointF point) const;
    /**
     * Whether edges draw. With an eraser in hand, or whatever else is no pen, the tools are only as large as they look,
     * and what is pressed beside them is the board's.
     */
    bool hasPen() const { return m_hasPen; }
    /** To be called before a press or a pointer at this point looks for its tool. A stylus may be held upside down. */
    void lookAtHand(QPointF point, bool isEraser);

private slots:
    void onReceiveRulerGaugeToolData(qulonglong sourceUid, QString uniqueId, QByteArray ba);
    void onControlRuler(bool open, bool &suc, QString &errorMsg);
    void onControlTriRuler(bool open, bool &suc, QString &errorMsg);
    void onControlIsoTriRuler(bool open, bool &suc, QString &errorMsg);
    void onControlProactor(bool open, bool &suc, QString &errorMsg);
    void onControlCompass(bool open, bool &suc, QString &errorMsg);

private:
    RulerGaugeToolBaseItem *createTool(int type);
    QString createUniqueId() const;
    void removeTool(const QString &id);
    void tellClosed(const QString &id);
    void stackAlike();
    void openByVoice(int type, const char *failure, bool &suc, QString &errorMsg);
    /** The board on which the topmost tool drew last. */
    ZelPainterBase::ZelPainter *topBoard() const;
    void trackToolOperation(const QString &id, int type, const QString &operation) const;

    const QPointer<RulerGaugeToolWidget> m_view;
    const QPointer<RulerGaugeToolMoleData> m_channel;
    const quint64 m_userId;
    QMap<QString, RulerGaugeToolBaseItem *> m_tools;
    /** Records that cross with a close must not bring the tool back. True when it was closed here. */
    QHash<QString, bool> m_closedIds;
    bool m_authority = false;
    bool m_hasPen = true;
    int m_zCounter = 0;
};
