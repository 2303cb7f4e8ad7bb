#pragma once

#include "commands/abstractcommand.h"

namespace Board {

/** A page turn as an old-style record. It precedes the CommandChangePage of the same turn. */
class ZELPAINTER_EXPORT ChangePageCommand : public AbstractCommand
{
public:
    static constexpr CommandTag recordTag{5, 30};
    static constexpr int recordSize = 11;

    ChangePageCommand();

    double getPage() const { return m_page; }
    void setPage(double page) { m_page = page; }
    quint8 getDeviceCode() const { return m_deviceCode; }
    void setDeviceCode(quint8 deviceCode) { m_deviceCode = deviceCode; }

    void serialize(QByteArray &record) const override;
    void deserialize(const QByteArray &record) override;

private:
    double m_page = 0;
    quint8 m_deviceCode = 0;
};

} // namespace Board
