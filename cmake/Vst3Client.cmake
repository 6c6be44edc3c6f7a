# JUCE's VST3 client only hands over the last value of each parameter's queue, and believes whatever a host sends. This
# makes a copy in the build folder that hands over every point, drops values that are no numbers and refuses blocks that
# do not fit, and puts it in place of the original. See plugin/VstAutomation.h for the three calls.

function(insert_at text anchor replacement)
    string(FIND "${${text}}" "${anchor}" first)
    string(FIND "${${text}}" "${anchor}" last REVERSE)
    if(first EQUAL -1 OR NOT first EQUAL last)
        message(FATAL_ERROR "JUCE's VST3 client has changed: this text should stand in it exactly once:\n  ${anchor}\n"
                            "JUCE 8.0.6 is known to work. For another version, mend the anchors in cmake/Vst3Client.cmake.")
    endif()
    string(REPLACE "${anchor}" "${replacement}" changed "${${text}}")
    set(${text} "${changed}" PARENT_SCOPE)
endfunction()

function(write_if_changed file text)
    if(EXISTS "${file}")
        file(READ "${file}" old)
    endif()
    if(NOT "${old}" STREQUAL "${text}")
        file(WRITE "${file}" "${text}")
    endif()
endfunction()

function(use_sample_accurate_vst3_client)
    set(name juce_audio_plugin_client_VST3)
    get_target_property(modules juce::juce_audio_plugin_client INTERFACE_JUCE_MODULE_PATH)
    set(original "${modules}/juce_audio_plugin_client")
    set(copy "${CMAKE_BINARY_DIR}/vst3-client")
    file(READ "${original}/${name}.cpp" client)

    insert_at(client "#include <juce_audio_processors/utilities/juce_FlagCache.h>"
                     "#include <juce_audio_processors/utilities/juce_FlagCache.h>\n#include \"plugin/VstAutomation.h\"")
    insert_at(client "void processParameterChanges (Vst::IParameterChanges& paramChanges)"
                     "void processParameterChanges (Vst::IParameterChanges& paramChanges, int numSamples)")
    insert_at(client "setValueAndNotifyIfChanged (*param, (float) change->value);" "
                    {
                        for (Steinberg::int32 point = 0; numSamples > 0 && point < numPoints; ++point)
                            if (const auto each = getPointFromQueue (paramQueue, point))
                                if (! kelmo::appendVstAutomation (pluginInstance, param, each->offsetSamples, (float) each->value))
                                    break;

                        setValueAndNotifyIfChanged (*param, (float) change->value);
                    }")
    # The client itself tells the plug-in of an export only after its curves have begun.
    insert_at(client "if (data.inputParameterChanges != nullptr)"
                     "pluginInstance->setNonRealtime (data.processMode == Vst::kOffline);
        kelmo::beginVstAutomation (pluginInstance, data.numSamples);\n
        if (data.inputParameterChanges != nullptr)")
    insert_at(client "processParameterChanges (*data.inputParameterChanges);"
                     "processParameterChanges (*data.inputParameterChanges, data.numSamples);")
    insert_at(client "if (auto* changes = data.outputParameterChanges)"
                     "kelmo::finishVstAutomation (pluginInstance);\n
        if (auto* changes = data.outputParameterChanges)")

    # A value that is no number spreads through filters and reverb, and stays there when the parameter is right again.
    insert_at(client "if (approximatelyEqual (param.getValue(), newValue))"
                     "if (! std::isfinite (newValue) || approximatelyEqual (param.getValue(), newValue))")
    # The client's own buffer has the length that the host announced, and is written to unchecked.
    insert_at(client "if ((processSetup.symbolicSampleSize == Vst::kSample64) != pluginInstance->isUsingDoublePrecision())"
                     "if (data.numSamples > pluginInstance->getBlockSize())
            return kInvalidArgument;

        if ((processSetup.symbolicSampleSize == Vst::kSample64) != pluginInstance->isUsingDoublePrecision())")

    # Some hosts answer every restart by reading the whole state and writing it back, over what has just been begun.
    insert_at(client "handler->restartComponent (flags);"
                     "if (flags != 0)
                handler->restartComponent (flags);")
    # Ardour holds a lock while it loads a preset, and would wait for it here for ever. It reads all values by itself.
    insert_at(client "handler->restartComponent (Vst::kParamValuesChanged | Vst::kParamIDMappingChanged);"
                     "if (! detail::PluginUtilities::getHostType().isArdour())
                handler->restartComponent (Vst::kParamValuesChanged | Vst::kParamIDMappingChanged);")

    write_if_changed("${copy}/${name}.cpp" "${client}")
    # On macOS a one-line .mm includes the .cpp that stands beside it, so it moves along.
    if(EXISTS "${original}/${name}.mm")
        file(COPY "${original}/${name}.mm" DESTINATION "${copy}")
    endif()

    get_target_property(sources ${name} INTERFACE_SOURCES)
    string(REPLACE "${original}/${name}." "${copy}/${name}." changed "${sources}")
    if(changed STREQUAL sources)
        message(FATAL_ERROR "The changed VST3 client found no place among the sources of ${name}: ${sources}")
    endif()
    set_target_properties(${name} PROPERTIES INTERFACE_SOURCES "${changed}")
endfunction()
