// Needs librecords_frail.so, which is loaded with it.
extern "C" bool isWhole;

extern "C" bool const* whatItNeeds()
{
    return &isWhole;
}
