#pragma once

#include "rq_core/font/sanitiser/Table.h"
#include "rq_core/font/tables/StandardFields.h"

namespace qel::sanitiser {

/// Checks an OS/2 table and corrects its fields. Versions above 4 are refused.
class Os2 : public Table, public Os2Fields {
public:
    using Table::Table;
    ~Os2() override;

    int read() override;
    int write(BinaryOutputStream&) override;

private:
    int readStyle();
    int readCharacters();
    int readExtensions();
    void raiseToZero(short& field, char const* message);
};

}
