/*
 * Flattens a sound event into a plain list of values, asking each parameter for its kind and
 * taking the first that fits.
 */
#include "bindings/audio_voxel_gizmo/sound_event.h"
#include "bindings/audio_voxel_gizmo/classes.h"

namespace engine {

std::vector<stage::Value> argumentsOf(const sAudioEventInstance& event) {
    // The name is there even without parameters, so the list is never empty. An int 5, an unknown
    // kind and a true give name, 5, true.
    std::vector<stage::Value> arguments{event.eventName()};
    const int count = event.paramNum();
    for (int i = 0; i < count; ++i) {
        const sAudioEventParam parameter = event.getParam(i);
        if (parameter.isInt())
            arguments.emplace_back(parameter.int_());
        else if (parameter.isFloat())
            arguments.emplace_back(parameter.float_());
        else if (parameter.isString())
            arguments.emplace_back(parameter.string());
        else if (parameter.isBool())
            arguments.emplace_back(parameter.bool_());
        else if (parameter.isVector()) {
            const float* const v = parameter.vector();
            // A null pointer counts as size 0 and matches no case, so v is never read then.
            switch (v ? parameter.vectorSize() : 0) {
            case 2:
                arguments.emplace_back(stage::Vector2{v[0], v[1]});
                break;
            case 3:
                arguments.emplace_back(stage::Vector3{v[0], v[1], v[2]});
                break;
            case 4:
                arguments.emplace_back(stage::Vector4{v[0], v[1], v[2], v[3]});
            }
        }
    }
    return arguments;
}

} // namespace engine
