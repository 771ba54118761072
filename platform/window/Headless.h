#pragma once

namespace win {

void RunWithoutDisplay(); // before the first window: there are none to see then

}
