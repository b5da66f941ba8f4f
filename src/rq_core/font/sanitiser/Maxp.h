#pragma once

#include "rq_core/font/sanitiser/Table.h"
#include "rq_core/font/tables/StandardFields.h"

namespace qel::sanitiser {

/// Checks a maxp table.
class Maxp : public Table, public MaxpFields {
public:
    using Table::Table;
    ~Maxp() override;

    int read() override;
    int write(BinaryOutputStream&) override;

    bool isVersion1 = false; ///< only then there are fields from maxPoints on
};

}
