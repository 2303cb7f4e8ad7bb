#pragma once

#include <QNetworkRequest>

class QNetworkAccessManager;
class QNetworkReply;

/** The way to the network that everything here shares. GUI thread only. */
namespace NetworkAccess {

/** Lives as long as the application. */
QNetworkAccessManager *manager();

/**
 * With the rules for every request: redirects are followed at most 10 times and never from https to http, and a server
 * that says nothing for a minute has failed. Answers come unpacked, because a few packed bytes may hold gigabytes.
 */
QNetworkRequest request(const QUrl &url);

/** The largest document or lesson that anybody uploads. */
constexpr qint64 LargestFile = 500 * 1024 * 1024;
/** Boards upload no larger pictures, even if they are see-through and full of noise. */
constexpr qint64 LargestPicture = 24 * 1024 * 1024;

/** Ends an answer that grows too large, or that takes too much memory with all others under way. */
void limitAnswer(QNetworkReply *reply, qint64 largest = LargestPicture);

/** The address without what would let a reader of the log fetch the file. */
QString loggable(const QUrl &url);
/** The same for what went wrong. */
QString errorText(const QNetworkReply &reply);

/** Whether the address is one that may be fetched. Others name files of this machine, for instance. */
bool isWebAddress(const QUrl &url);

} // namespace NetworkAccess
