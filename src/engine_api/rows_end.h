// Included last by every list: the next expansion starts clean.
#undef FIELD
#undef READ
#undef METHOD
#undef STATIC
#undef RECORD_FIELD
#undef RECORD_READ
#undef RECORD_METHOD
#undef CALLBACK
#undef QUESTION
#ifndef ENGINE_MANY_LISTS
#undef ENGINE_CLASS
#undef ENGINE_END
#undef ENGINE_MEMBER
#undef ENGINE_RECORD_MEMBER
#undef ENGINE_STATIC
#undef ENGINE_CALLBACK
#undef ENGINE_FLAT
#endif
