import { FRAMES_PER_SECOND } from '../../../common/recordingFormat';
import { log } from '../../foundation/log/log';
import { cameraConstraintsFor, hasArea } from '../captureSizes';
import { desktopConstraints, exactSize } from './desktopStream';
import type { MediaRuntime } from './mediaRuntime';
import type { RecordingOptions } from './RecordingOptions';

const MICROPHONE_FAILED =
  'Could not open the selected microphone. Check that no other app is using it and that microphone permission is granted.';
const ANY_SIZE = { minWidth: 1280, maxWidth: 3840, minHeight: 720, maxHeight: 2160 };
const TAG = '[screencapture/useVideoRecorder]';

export interface RecordingStreams {
  /** The screen or the camera. */
  video: MediaStream;
  microphone?: MediaStream;
  systemAudio?: MediaStream;
}

/** Opens a stream, and remembers it, so that it can be closed if another device can't be opened. */
type Open = (constraints: MediaStreamConstraints) => Promise<MediaStream>;

async function openMicrophone(open: Open, deviceId: string): Promise<MediaStream> {
  try {
    return await open({ audio: deviceId === 'default' ? true : { deviceId: { exact: deviceId } } });
  } catch (failure) {
    log.error(TAG, 'Failed to acquire microphone stream:', failure);
    throw new Error(MICROPHONE_FAILED);
  }
}

async function openScreen(open: Open, options: RecordingOptions): Promise<MediaStream> {
  const { screenSourceId, screenCaptureSize, includeSystemAudio = false } = options;
  if (!screenSourceId) throw new Error('No screen source ID provided');
  const size = hasArea(screenCaptureSize) ? exactSize(screenCaptureSize) : ANY_SIZE;
  const request = (withAudio: boolean) =>
    open(desktopConstraints(screenSourceId, { ...size, maxFrameRate: FRAMES_PER_SECOND }, withAudio));
  if (!includeSystemAudio) return request(false);
  // Some systems don't allow apps to record the system audio. The recording is then made without it.
  return request(true).catch((failure) => {
    log.warn(TAG, 'no system audio from this source', failure);
    return request(false);
  });
}

async function openCamera(open: Open, deviceId?: string): Promise<MediaStream> {
  try {
    return await open({ video: cameraConstraintsFor(deviceId) });
  } catch (failure) {
    if (!deviceId) throw failure;
    return open({ video: cameraConstraintsFor() });
  }
}

/**
 * Opens the devices for a recording. Adds each stream to `opened`, so that the caller can close them all if a device
 * can't be opened.
 */
export async function openRecordingStreams(
  options: RecordingOptions,
  media: MediaRuntime,
  opened: MediaStream[],
): Promise<RecordingStreams> {
  const open: Open = async (constraints) => {
    const stream = await media.openStream(constraints);
    opened.push(stream);
    return stream;
  };
  const { mode, microphoneDeviceId, cameraDeviceId } = options;
  const microphone = microphoneDeviceId ? await openMicrophone(open, microphoneDeviceId) : undefined;
  if (mode === 'camera') return { video: await openCamera(open, cameraDeviceId), microphone };
  const video = await openScreen(open, options);
  const sound = video.getAudioTracks();
  return { video, microphone, systemAudio: sound.length ? media.createStream(sound) : undefined };
}
