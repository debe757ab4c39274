/*
 * Saves a video by the cheapest route that keeps its edits. An unedited recording is copied by the
 * host, one with only cuts goes to the host's trim, and one with annotations is re-encoded by
 * `exportVideo`. If the trim yields no file, the code falls back to re-encoding. The routes end in
 * `finish`, which notifies the host and then closes the window. A failed export or write rejects
 * before that, so the window isn't closed.
 */
import { captureFileKindOf } from '../../common/captureFiles';
import type { VideoEditorPayload } from '../../common/captureRecords';
import type { ClipsEditorBridge } from '../../common/editorBridge';
import { editorLog } from '../editorLog';
import type { SavePhase } from '../video/savingText';
import { coversWholeClip } from '../video/segments/clipSegments';
import type { VideoSavePayload } from '../video/videoSavePayload';
import { HOST_TAG, type SaveDestination } from './saveImageCapture';

/** Saved videos are either MP4 or WebM. Returns WebM for WebM files and unknown extensions, otherwise MP4. */
const clipTypeOf = (path: string): 'video/mp4' | 'video/webm' =>
  (captureFileKindOf(path)?.contentType ?? 'video/webm') === 'video/webm' ? 'video/webm' : 'video/mp4';

interface VideoSave {
  bridge: ClipsEditorBridge;
  payload: VideoEditorPayload;
  destination: SaveDestination;
  edit: VideoSavePayload;
  /** Re-encodes the edited video. */
  exportVideo: () => Promise<Blob>;
  /**
   * Called before the work starts, and again if a trim turns into a re-encode.
   */
  onPhase: (phase: SavePhase) => void;
  closeWindow: () => void;
}

/**
 * An empty list of segments means that nothing was cut.
 */
const isWhole = ({ segments, sourceDuration }: VideoSavePayload): boolean =>
  segments.length === 0 || coversWholeClip(segments, sourceDuration);

/**
 * Adds up the kept segments. For example, 0–2.5 s and 4–5 s give 3.5 s, so 3500. A segment that
 * ends before it starts counts as 0 instead of shortening the sum.
 */
function trimmedLengthMs({ segments, sourceDuration }: VideoSavePayload): number | undefined {
  const seconds =
    segments.length > 0 ? segments.reduce((sum, { start, end }) => sum + Math.max(0, end - start), 0) : sourceDuration;
  const length = Math.round(seconds * 1000);
  // A source duration can be infinite or NaN, as media elements report for some recordings. The
  // length is then left out of the notification, as it is for 0.
  return Number.isFinite(length) && length > 0 ? length : undefined;
}

/**
 * Lets the host trim the video, re-encoding as little as possible, and returns the path of the new file. Undefined when
 * the host can't do that.
 */
async function trim({ bridge, payload, edit }: VideoSave, cloud: { cloudSave?: true }): Promise<string | undefined> {
  const { path: sourcePath, filenameTemplate } = payload;
  const segments = edit.segments.map(({ start, end }) => ({ start, end }));
  // A rejected call becomes undefined, so a failed trim leads to the fallback instead of ending
  // the save.
  const response = await bridge.trimVideo({ sourcePath, segments, filenameTemplate, ...cloud }).catch((error) => {
    editorLog.warn(HOST_TAG, 'trim fast path failed', error);
    return undefined;
  });
  if (response?.savedPath) {
    editorLog.info(HOST_TAG, 'video trimmed without full re-encode');
    return response.savedPath;
  }
  // The function ends without a value here, which tells `saveVideoCapture` to re-encode.
  const reason = response?.fallbackReason ?? 'error';
  editorLog.info(HOST_TAG, 'trim fast path unavailable — falling back to re-encode', reason);
}

async function write(save: VideoSave, isUnedited: boolean, cloud: { cloudSave?: true }): Promise<string> {
  const { bridge, payload, edit, exportVideo } = save;
  // For an unedited video, the host copies the file that it already has.
  let content: { buffer: Uint8Array } | { sourcePath: string } = { sourcePath: payload.path };
  // Type of the source file, which is replaced below by the type of the exported blob.
  let type: string = clipTypeOf(payload.path);
  if (isUnedited) editorLog.info(HOST_TAG, 'video unedited — saving original recording (no re-encode)');
  else {
    const { length: annotations } = edit.annotations;
    editorLog.info(HOST_TAG, 'exporting edited video', { annotations, segments: edit.segments.length });
    const video = await exportVideo();
    content = { buffer: new Uint8Array(await video.arrayBuffer()) };
    type = video.type;
  }
  // Looks for a part of the type because a blob's type can carry codecs: 'video/mp4;codecs=avc1'
  // gives 'mp4'. Types without 'mp4', including an empty one, give 'webm'.
  const format = type.includes('mp4') ? 'mp4' : 'webm';
  const { savedPath } = await bridge.saveVideo({
    ...content,
    format,
    filenameTemplate: payload.filenameTemplate,
    ...cloud,
  });
  editorLog.info(HOST_TAG, 'video saved', savedPath);
  return savedPath;
}

/** Saves an edited video, re-encoding it only if necessary. Then notifies the host and closes the window. */
export async function saveVideoCapture(save: VideoSave): Promise<void> {
  const { bridge, payload, destination, edit, onPhase, closeWindow } = save;
  // A video for a chat is uploaded too, so both 'cloud' and 'chat' count here.
  const isForCloud = destination !== 'local';
  const cloud = isForCloud ? { cloudSave: true as const } : {};
  const finish = (savedPath: string) => {
    const durationMs = trimmedLengthMs(edit);
    const { sendTo } = payload;
    if (isForCloud && savedPath) {
      bridge.notifySaved({
        uploadToRecorder: true,
        ...(destination === 'chat' && { sendToChat: true, ...(sendTo && { sendTo }) }),
        savedPath,
        kind: 'video',
        ...(durationMs !== undefined && { durationMs }),
      });
    } else bridge.notifySaved();
    closeWindow();
  };

  const isAnnotated = edit.annotations.length > 0;
  const isUnedited = isWhole(edit) && !isAnnotated;
  // Annotations must be drawn into the frames, which rules out a copy. Cuts alone start as
  // 'copying', since the trim may succeed.
  onPhase(isAnnotated ? 'reencoding' : 'copying');
  // The earlier upload failed but the recording is unchanged, so its existing file is reported
  // again without writing another.
  if (isForCloud && isUnedited && payload.retryUpload) {
    editorLog.info(HOST_TAG, 'Copy link — trying the failed upload again', payload.path);
    return finish(payload.path);
  }
  // Here the video has cuts but no annotations, the one case that the host's trim can handle.
  if (!isUnedited && !isAnnotated) {
    const trimmed = await trim(save, cloud);
    if (trimmed) return finish(trimmed);
    onPhase('reencoding');
  }
  finish(await write(save, isUnedited, cloud));
}
