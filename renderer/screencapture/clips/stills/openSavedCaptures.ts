import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import { translator } from '../../../foundation/text/translator';
import { copyToClipboard } from '../../../foundation/utils/copyToClipboard';
import { showToast } from '../../../foundation/utils/showToast';
import { fileNameOf } from '../../../recorder/captureFileTypes';
import type { Recording } from '../../../recorder/service/recorderRecords';
import type { LocalCapture } from '../localCaptures';
import type { ClipsPanelControls } from '../useClipsPanelControls';
import { editorChoices } from './runStillCapture';

/** One opening at a time; a failure is told on the error line. */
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

export async function openLocalImage(controls: ClipsPanelControls, { kind, savedPath }: LocalCapture): Promise<void> {
  if (kind !== 'image') return;
  const open = async () => {
    const image = await platform.screencapture.readImageFile({ path: savedPath });
    if (!image?.dataUrl) throw new Error('no image');
    await platform.screencapture.openImageEditor({
      image,
      title: fileNameOf(savedPath),
      alreadySaved: true,
      ...(image.annotations && { savedPath }),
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

/** A screenshot of the company's library that isn't on this device. */
export async function openCloudImage(controls: ClipsPanelControls, { id, title }: Recording): Promise<void> {
  const open = async () => {
    const found = await controls.props.onFetchCloudAnnotations(id);
    // The reading has told why.
    if (!found) return;
    const { original, image, ops } = found.bundle;
    const { width, height, scaleFactor } = image;
    await platform.screencapture.openImageEditor({
      image: {
        dataUrl: original.dataUrl,
        width,
        height,
        capturedAt: new Date().toISOString(),
        ...(scaleFactor && { scaleFactor }),
        annotations: ops,
      },
      title: title ?? '',
      alreadySaved: true,
      cloudRecordingId: id,
      ...editorChoices(controls),
    });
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
