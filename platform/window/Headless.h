#pragma once

namespace win {

void RunWithoutDisplay(); // call it before creating the first window

}
