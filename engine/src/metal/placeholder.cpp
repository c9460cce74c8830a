namespace rw::mtl {}
