/*
 * Carries a screenshot from request to editor, whichever way `produce` obtains the image.
 * `runStillCapture` marks the panel busy and clears the old error, then captures, copies and opens
 * the editor in turn. Success, cancellation and failure all end in the `finally` block, which
 * clears the busy state.
 */
import type { CapturedImage } from '../../../../common/captureRecords';
import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import { translator } from '../../../foundation/text/translator';
import { copyCaptureToClipboardEnabled } from '../../capturePreferences';
import type { ClipsPanelControls } from '../useClipsPanelControls';

type StillKind = 'screen' | 'region' | 'window' | 'scrolling';

export const stillFailureText = (kind: StillKind): string =>
  kind === 'scrolling' ? translator.__('clips_scroll_failed') : `Capture failed: ${kind}`;

/**
 * Spreading `false` adds nothing, so the optional flags are either true or absent.
 */
export const editorChoices = ({ engine, props }: ClipsPanelControls) => ({
  format: engine.settings.format,
  filenameTemplate: engine.settings.filenameTemplate,
  ...(props.uploadAllowed && { recorderEnabled: true }),
  ...(copyCaptureToClipboardEnabled() && { copyOnSave: true }),
});

/**
 * Handles its own failure, so that the editor still opens when the clipboard can't be written.
 */
async function copyCapture({ dataUrl }: CapturedImage): Promise<void> {
  if (!copyCaptureToClipboardEnabled()) return;
  try {
    await platform.screencapture.copyImageToClipboard({ dataUrl });
  } catch (failure) {
    log.error('[Clips] copying the capture failed', failure);
  }
}

/**
 * Takes a screenshot, copies it to the clipboard if the user's settings say so, and opens it in the editor. Does
 * nothing if the user cancels.
 */
export async function runStillCapture(
  controls: ClipsPanelControls,
  kind: StillKind,
  produce: () => Promise<CapturedImage | null | undefined>,
): Promise<void> {
  const { setBusy, setError, showPanelError } = controls;
  log.info('[Clips] capture requested', kind);
  const startedAt = performance.now();
  controls.props.onKeepAlive();
  setBusy(true);
  setError('');
  try {
    const image = await produce();
    const capturedAt = performance.now();
    // Null, undefined and an empty `dataUrl` all count as cancelled, so no error is shown.
    if (!image?.dataUrl) {
      log.info('[Clips] nothing captured', kind);
      return;
    }
    await copyCapture(image);
    await platform.screencapture.openImageEditor({ image, ...editorChoices(controls) });
    const endedAt = performance.now();
    // `editorMs` includes the clipboard copy. With times of 100, 350.4 and 500, the log shows 250
    // for the capture, 150 for the editor and 400 in total.
    log.info('[Clips] capture timing', {
      kind,
      captureMs: Math.round(capturedAt - startedAt),
      editorMs: Math.round(endedAt - capturedAt),
      totalMs: Math.round(endedAt - startedAt),
      length: image.dataUrl.length,
    });
  } catch (failure) {
    log.error('[Clips] capture failed', kind, failure);
    showPanelError(stillFailureText(kind));
  } finally {
    setBusy(false);
  }
}
