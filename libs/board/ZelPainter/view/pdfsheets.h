#pragma once

#include <QBuffer>
#include <QPainter>
#include <QPdfWriter>

/** A PDF that grows sheet by sheet. */
class PdfSheets
{
public:
    PdfSheets();
    void add(const QImage &sheet);
    /** The whole file. Empty without a sheet. */
    QByteArray finish();

private:
    QByteArray m_bytes;
    QBuffer m_buffer{&m_bytes};
    QPdfWriter m_writer{&m_buffer};
    QPainter m_painter;
};
