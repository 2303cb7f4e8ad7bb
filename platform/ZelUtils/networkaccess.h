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

/** The most that anybody uploads. Nothing larger is fetched. */
constexpr qint64 LargestBody = 500 * 1024 * 1024;

/** The address without what would let a reader of the log fetch the file. */
QString loggable(const QUrl &url);
/** The same for what went wrong. */
QString errorText(const QNetworkReply &reply);

/** Whether the address is one that may be fetched. Others name files of this machine, for instance. */
bool isWebAddress(const QUrl &url);

} // namespace NetworkAccess
