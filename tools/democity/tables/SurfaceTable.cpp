#include "tables/SurfaceTable.h"

namespace democity {

void AddSurfaceTable(DataFolder &data) {
    // Two surfaces hold each other up to this limit; tyres on a road need about 5 to brake hard without sliding.
    data.AddText("DATA/SURFACE.DAT", "; between:  tyre hard road loose sand water\n"
                                     "Tyre        4.0\n"
                                     "Hard        5.0  1.0\n"
                                     "Road        5.0  1.0  1.0\n"
                                     "Loose       3.5  0.8  0.8  0.6\n"
                                     "Sand        2.5  0.6  0.6  0.5  0.4\n"
                                     "Water       0.8  0.2  0.2  0.2  0.2  0.1\n");
}

} // namespace democity
