/*
 * Puts each image on an A4 page of its own, stretched to fill it. The first add starts the
 * painter, so finish gives nothing without one.
 */
#include "view/pdfsheets.h"

PdfSheets::PdfSheets()
{
    m_buffer.open(QIODevice::WriteOnly);
    m_writer.setPageSize(QPageSize(QPageSize::A4));
    m_writer.setPageMargins(QMarginsF());
}

void PdfSheets::add(const QImage &sheet)
{
    if (m_painter.isActive())
        m_writer.newPage();
    else
        m_painter.begin(&m_writer);
    m_painter.drawImage(QRect(0, 0, m_writer.width(), m_writer.height()), sheet);
}

QByteArray PdfSheets::finish()
{
    return m_painter.isActive() && m_painter.end() ? m_bytes : QByteArray();
}
