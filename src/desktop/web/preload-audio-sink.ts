/*
 * Installs the audio output routing as soon as the page's preload runs.
 */
import { installTramvelaOutputSink } from './output-sink.ts';

installTramvelaOutputSink();
