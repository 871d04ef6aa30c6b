// The announcement of an object's end.
#include "VyxBase/Util/DestructorObserver.h"

DestructorObserver::~DestructorObserver() { destroyed.Emit(); }
