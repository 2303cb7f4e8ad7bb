#pragma once

#include <QObject>

/** The view's model service. It has no operations of its own; the view owns it. */
class ZelModel : public QObject
{
public:
    ZelModel();
    ~ZelModel() override;
};
