import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import { translator } from '../../../foundation/text/translator';
import { copyToClipboard } from '../../../foundation/utils/copyToClipboard';
import { showToast } from '../../../foundation/utils/showToast';
import { fileNameOf } from '../../../recorder/captureFileTypes';
import { type CloudAnnotations, UNAVAILABLE } from '../../../recorder/cloud/fetchCloudAnnotationsAsync';
import type { Recording } from '../../../recorder/service/recorderRecords';
import { type LocalCapture, recordingIdOf } from '../localCaptures';
import type { ClipsPanelControls } from '../useClipsPanelControls';
import { editorChoices } from './runStillCapture';

/** Calls `open`, and shows an error if it fails. Does nothing while another capture is being taken or opened. */
async function openWith(
  { busy, setBusy, setError }: ClipsPanelControls,
  open: () => Promise<void>,
  failureKey: string,
): Promise<void> {
  if (busy) return;
  setBusy(true);
  setError('');
  try {
    await open();
  } catch (failure) {
    log.error('[Clips]', failureKey, failure);
    setError(translator.__(failureKey));
  } finally {
    setBusy(false);
  }
}

export async function openLocalImage(controls: ClipsPanelControls, capture: LocalCapture): Promise<void> {
  const { kind, savedPath, cloud } = capture;
  if (kind !== 'image') return;
  const { uploads, onFetchNewerAnnotations } = controls.props;
  const open = async () => {
    const image = await platform.screencapture.readImageFile({ path: savedPath });
    if (!image?.dataUrl) throw new Error('no image');
    const recordingId = recordingIdOf(capture, uploads);
    // `cloud` is missing if the screenshot was never uploaded, or has changed on this device since its upload. The
    // version on this device is then opened.
    const newer = cloud ? await onFetchNewerAnnotations(cloud.recordingId, cloud) : null;
    if (newer === 'unreadable' || (!newer && image.hasUnreadableAnnotations)) {
      showToast(UNAVAILABLE, 'error');
      return;
    }
    if (newer) return openShared(controls, newer);
    await platform.screencapture.openImageEditor({
      image,
      title: fileNameOf(savedPath),
      alreadySaved: true,
      // With `savedPath`, the editor overwrites the file. If the screenshot has no editable annotations, the editor
      // must save a new file instead, so that the original stays unchanged.
      ...(image.annotations && { savedPath }),
      ...(recordingId !== undefined && { cloudRecordingId: recordingId }),
      ...(cloud?.marksAt && { marksAt: cloud.marksAt }),
      ...editorChoices(controls),
    });
  };
  await openWith(controls, open, 'clips_open_image_failed');
}

export async function openLocalVideo(
  controls: ClipsPanelControls,
  { kind, savedPath }: LocalCapture,
  mode: 'annotate' | 'trim' = 'annotate',
): Promise<void> {
  if (kind !== 'video') return;
  const { engine, props } = controls;
  const open = () =>
    platform.screencapture.openVideoEditor({
      path: savedPath,
      name: fileNameOf(savedPath),
      filenameTemplate: engine.settings.filenameTemplate,
      alreadySaved: true,
      mode,
      ...(props.uploadAllowed && { recorderEnabled: true }),
    });
  await openWith(controls, open, mode === 'trim' ? 'clips_open_trim_failed' : 'clips_open_video_failed');
}

/**
 * Opens the library's version of a screenshot. Edits are saved to a new file, so that the original file on this device
 * stays unchanged.
 */
function openShared(controls: ClipsPanelControls, { recording, bundle }: CloudAnnotations): Promise<void> {
  const { original, image, ops, createdAt } = bundle;
  const { width, height, scaleFactor } = image;
  return platform.screencapture.openImageEditor({
    image: {
      dataUrl: original.dataUrl,
      width,
      height,
      capturedAt: new Date().toISOString(),
      ...(scaleFactor && { scaleFactor }),
      annotations: ops,
    },
    title: recording.title ?? '',
    alreadySaved: true,
    cloudRecordingId: recording.id,
    marksAt: createdAt,
    ...editorChoices(controls),
  });
}

/** Opens a screenshot that is only in the library, not on this device. */
export async function openCloudImage(controls: ClipsPanelControls, { id }: Recording): Promise<void> {
  const open = async () => {
    const found = await controls.props.onFetchCloudAnnotations(id);
    // Null means that the screenshot could not be loaded. `onFetchCloudAnnotations` has then already shown the error.
    if (found) await openShared(controls, found);
  };
  await openWith(controls, open, 'clips_open_cloud_image_failed');
}

export async function pasteFromClipboard(controls: ClipsPanelControls): Promise<void> {
  const { engine, setError } = controls;
  const { format, filenameTemplate } = engine.settings;
  const open = async () => {
    const image = await platform.screencapture.readClipboardImage();
    if (!image) {
      setError(translator.__('clips_clipboard_empty'));
      return;
    }
    const title = translator.__('clips_pasted_image');
    await platform.screencapture.openImageEditor({ image, format, filenameTemplate, title });
  };
  await openWith(controls, open, 'clips_clipboard_failed');
}

export async function copyCapturePath(path: string): Promise<void> {
  try {
    await copyToClipboard(path);
    showToast('recorder_path_copied', 'success');
  } catch (failure) {
    log.error('[ClipsPanel/copyPath]', failure);
    showToast('something_went_wrong', 'error');
  }
}

export function revealCapture(path: string): void {
  log.info('[ClipsPanel/revealInFolder]', path);
  platform.shell.showItemInFolder(path);
}
