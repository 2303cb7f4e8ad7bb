#include "zelgraphicsscene.h"

#include "LinkEngine/model.h"
#include "ZELServerProxy/footpath.h"
#include "commands/newcommands/commandgroups.h"
#include "sync/boardplayer.h"
#include "sync/presentclass.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"

#include <QDataStream>
#include <QDebug>
#include <QUrl>

namespace {

const qint32 messageVersion = 30;
/** Older owner messages have another layout. */
const qint32 oldestMessageVersion = 20;

void sendToClass(const char *key, const QByteArray &message, bool first, bool second)
{
    if (const QPointer<Model> model = Model::getInstance())
        model->requestMolePalette(key, message.size(), message.constData(), first, second, 0);
}

} // namespace

bool ZelGraphicsScene::isWbfOwner() const
{
    if (m_wbfOwner.state == NoOwner)
        return true;
    // Boards of two users may be open in one program.
    const ZelGraphicsView *view = getFirstView();
    if (m_wbfOwner.state == OneOwner && view && m_wbfOwner.uid == view->getUid())
        return true;
    qCInfo(logChannel) << "no permission to save the file." << m_wbfOwner.state << m_wbfOwner.uid;
    return false;
}

void ZelGraphicsScene::addWbfOwner(quint64 fileValue, quint64 ownerUid, const QString &fileName)
{
    if (ownerUid == 0)
        return;
    const bool isKnown = m_wbfOwner.state == OneOwner && m_wbfOwner.uid == ownerUid;
    if (m_wbfOwner.state == NoOwner)
        setWbfOwner({OneOwner, ownerUid});
    else if (m_wbfOwner.state == OneOwner && !isKnown)
        setWbfOwner({SeveralOwners, 0});

    ZelPainterBase::MoleFileInfo info;
    info.createFile = m_wbfOwner.state == OneOwner;
    info.fileValue = fileValue;
    info.ownerUid = ownerUid;
    info.name = fileName.toUtf8();
    if (ZelGraphicsView *view = getFirstView())
        view->announceFile(info);
}

void ZelGraphicsScene::setWbfOwner(const WbfOwner &owner)
{
    m_wbfOwner = owner;
    sendWbfOwner(owner);
}

void ZelGraphicsScene::clearLocalWbfOwner()
{
    m_wbfOwner = WbfOwner();
}

void ZelGraphicsScene::clearRomoteWbfOwner()
{
    sendWbfOwner(WbfOwner());
}

bool ZelGraphicsScene::isClassBoard() const
{
    return m_boardType == BoardClassroom && isOnline();
}

void ZelGraphicsScene::sendWbfOwner(const WbfOwner &owner)
{
    if (!isClassBoard())
        return;
    m_classOwner = owner;
    QByteArray message;
    QDataStream stream(&message, QIODevice::WriteOnly);
    stream << messageVersion << owner.state << owner.uid;
    sendToClass("WbfOwner", message, false, true);
}

void ZelGraphicsScene::recvWbfOwner(const QByteArray &record)
{
    QDataStream stream(record);
    qint32 version = 0;
    WbfOwner owner;
    stream >> version >> owner.state >> owner.uid;
    if (version < oldestMessageVersion) {
        qCInfo(logChannel) << "version error: " << version;
        return;
    }
    if (stream.status() != QDataStream::Ok || owner.state < NoOwner || owner.state > SeveralOwners) {
        qCInfo(logChannel) << "owner message ignored, state" << owner.state << "length" << record.size();
        return;
    }
    m_classOwner = owner;
    if (isClassBoard())
        m_wbfOwner = owner;
}

void ZelGraphicsScene::returnToClassOwner()
{
    if (isClassBoard() && PresentClass::exists())
        m_wbfOwner = m_classOwner;
}

void ZelGraphicsScene::sendWbfInfo(WbfFileSourse source, const QString &fileKey, const QString &location,
                                   const QString &fileName)
{
    if (!isClassBoard())
        return;
    QByteArray message;
    QDataStream stream(&message, QIODevice::WriteOnly);
    stream << messageVersion << qint32(source) << fileKey << (fileName.isEmpty() ? QStringLiteral("None") : fileName)
           << (source == SourceDownload ? QUrl(location).path(QUrl::FullyDecoded) : location);
    sendToClass("WbfInfo", message, false, false);
}

QByteArray ZelGraphicsScene::makeWbsFileData(const QList<QByteArray> &records)
{
    QList<QByteArray> playable;
    for (const QByteArray &record : records) {
        const quint8 type = record.isEmpty() ? 0 : quint8(record.at(0));
        const bool isCommand = Board::groupOf(type) != Board::GroupNone || type == Board::TypeChangePage;
        if (record.size() >= Board::CommandHeader::headerSize && isCommand)
            playable.append(record);
    }
    if (playable.isEmpty())
        return {};
    QByteArray stream;
    QDataStream out(&stream, QIODevice::WriteOnly);
    const quint64 sourceUid = Board::CommandHeader::uidOf(playable.first());
    out << quint64(0) << sourceUid << quint64(0) << quint8(0) << quint32(1);
    // One path, which needs no name.
    out << quint8(0) << quint8(0) << quint32(playable.size());
    for (const QByteArray &record : qAsConst(playable))
        out << FootpathBoardRecord << record;
    return stream;
}

void ZelGraphicsScene::readWbsFileData(const QByteArray &stream)
{
    if (!m_player)
        return;
    QDataStream in(stream);
    quint64 firstValue = 0;
    quint64 sourceUid = 0;
    quint64 thirdValue = 0;
    quint8 flag = 0;
    quint32 pathCount = 0;
    in >> firstValue >> sourceUid >> thirdValue >> flag >> pathCount;

    const auto isGood = [&in] { return in.status() == QDataStream::Ok; };
    for (quint32 path = 0; path < pathCount && isGood(); ++path) {
        quint8 pathFlag = 0;
        quint8 nameByte = 0;
        quint32 recordCount = 0;
        in >> pathFlag;
        do
            in >> nameByte;
        while (nameByte != 0 && isGood());
        in >> recordCount;
        for (quint32 i = 0; i < recordCount && isGood(); ++i) {
            quint16 tag = 0;
            quint32 length = 0;
            in >> tag >> length;
            if (!isGood() || length > in.device()->bytesAvailable()) {
                in.setStatus(QDataStream::ReadPastEnd);
                break;
            }
            QByteArray record(int(length), Qt::Uninitialized);
            in.readRawData(record.data(), record.size());
            m_player->onPlay(m_name, sourceUid, record, true);
        }
    }
    if (!isGood())
        qCInfo(logChannel) << "recorded board stream ends early, at byte" << in.device()->pos() << "of"
                           << stream.size();
}
