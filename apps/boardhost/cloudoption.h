#pragma once

#include <QCoreApplication>

#include <memory>

class CloudModel;

/** The small cloud that this program plays for its boards, and for phones that reach its address. */
class CloudOption
{
    Q_DECLARE_TR_FUNCTIONS(CloudOption)

public:
    CloudOption();
    ~CloudOption();

    /** Before the first board is made. Empty, or why there can't be a cloud at this address. */
    QString use(const QString &address);

private:
    std::unique_ptr<CloudModel> m_model;
};
