import { ChevronLeft, ChevronRight, X } from 'lucide-react';
import { lazy, type ReactNode, Suspense, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { selectText } from '../../foundation/inputGuard/selectText';
import { DownloadButton } from '../../media/DownloadButton';
import { ZoomableImage } from '../../media/image/ZoomableImage';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import type { DriveItem } from '../state/driveState';
import { driveText } from '../text/driveText';
import { DrivePreviewBody } from './DrivePreviewBody';
import styles from './DrivePreviewModal.module.css';
import { PreviewWarning } from './PreviewWarning';
import { scanText } from './scanText';

/** Loaded only when needed, because the PDF code is as large as all other code of the drive. */
const PdfPreview = lazy(async () => ({ default: (await import('./PdfPreview')).PdfPreview }));

/** Returns the reason why the file can't be previewed, or null. */
function hiddenReason({ online }: DrivePanelModel, item: DriveItem): string | null {
  if (!online) return driveText('offline_detail');
  return scanText(item) ?? (item.deleted_at ? driveText('preview_failed') : null);
}

const selectPreviewedText = selectText('pre');

const usesArrows = (target: EventTarget | null) =>
  target instanceof HTMLElement &&
  (target.isContentEditable || target.matches('input, textarea, select, video, audio, [contenteditable="true"]'));

/**
 * Closes the preview with Escape, if no control inside the preview has used the key. The left and right arrow keys open
 * the previous and the next file.
 */
function usePreviewKeys({ closePreview, stepPreview }: DrivePanelModel, root: React.RefObject<HTMLElement | null>) {
  const onKey = useEffectEvent((event: KeyboardEvent) => {
    const { key, target, altKey, ctrlKey, metaKey } = event;
    const isHere = target === document.body || root.current?.closest('[role="dialog"]')?.contains(target as Node);
    if (event.defaultPrevented || !isHere || altKey || ctrlKey || metaKey) return;
    if (key === 'Escape') {
      event.preventDefault();
      closePreview();
    } else if ((key === 'ArrowLeft' || key === 'ArrowRight') && !usesArrows(target)) {
      event.preventDefault();
      stepPreview(key === 'ArrowLeft' ? -1 : 1);
    }
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKey(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);
}

function Stepper({ model }: { model: DrivePanelModel }) {
  const { online, previewFiles, previewIndex, stepPreview } = model;
  const step = (by: -1 | 1, labelId: string, isLast: boolean) => (
    <button
      type="button"
      className={controls.iconButton}
      title={driveText(labelId)}
      aria-label={driveText(labelId)}
      disabled={!online || isLast}
      onClick={() => stepPreview(by)}
    >
      <Icon icon={by < 0 ? ChevronLeft : ChevronRight} />
    </button>
  );
  return (
    <fieldset className={styles.stepper} aria-label={driveText('preview_files')}>
      {step(-1, 'previous_file', previewIndex === 0)}
      <span aria-live="polite">
        {previewIndex + 1} / {previewFiles.length}
      </span>
      {step(1, 'next_file', previewIndex === previewFiles.length - 1)}
    </fieldset>
  );
}

/** A separate component, so that its effects run only after `Dialog` has mounted the elements that they need. */
function Preview({ model, item }: { model: DrivePanelModel; item: DriveItem }) {
  const { state, previewFiles, previewIndex, narrow } = model;
  const { previewLoading: isLoading, previewError: error } = state;
  const reason = hiddenReason(model, item);
  const preview = reason === null ? state.preview : null;
  const [failedPreview, setFailedPreview] = useState<typeof preview>(null);
  const hasFailed = error !== null || (preview !== null && preview === failedPreview);
  const fileKey = `${item.drive_id}:${item.id}`;
  const isSeen = !isLoading && !hasFailed && preview !== null;
  // Keeps the background dark while the next image is loading.
  const isImage = isSeen
    ? preview.kind === 'image'
    : isLoading && reason === null && !!item.content_type?.startsWith('image/');
  const stage = useRef<HTMLDivElement>(null);
  usePreviewKeys(model, stage);
  // The focused element may have disappeared with the previous file, or "Retry" when it was clicked. The preview then
  // gets the keyboard focus.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each file, and again when its preview appears or fails
  useLayoutEffect(() => {
    if (document.activeElement === document.body) stage.current?.focus({ preventScroll: true });
  }, [fileKey, isLoading, isSeen]);

  const loading = (
    <p className={styles.loading} role="status">
      <Spinner size={24} />
      {driveText('loading_preview')}
    </p>
  );
  const drawBody = (): ReactNode => {
    if (reason !== null) return <PreviewWarning text={reason} />;
    if (isLoading) return loading;
    if (hasFailed) {
      const text = error || driveText('preview_failed');
      return <PreviewWarning text={text} action="retry" onAction={() => void model.preview()} />;
    }
    if (!preview) return null;
    if (preview.kind === 'image') {
      return (
        <ZoomableImage
          key={fileKey}
          image={preview.url ?? ''}
          imageId={`drive:${item.id}`}
          name={item.name}
          onImageError={() => setFailedPreview(preview)}
        />
      );
    }
    if (preview.kind === 'pdf') {
      return (
        <Suspense fallback={loading}>
          <PdfPreview
            key={fileKey}
            url={preview.url ?? ''}
            name={item.name}
            onUnavailable={() => setFailedPreview(preview)}
          />
        </Suspense>
      );
    }
    return <DrivePreviewBody key={fileKey} preview={preview} name={item.name} onOpenWeb={() => void model.web(item)} />;
  };

  const canDownload = isDesktopBuild && reason === null && item.can_download !== false;
  const download = canDownload ? { percent: 0, start: () => void model.download([item]), stop: () => {} } : null;
  return (
    <div className={styles.preview} data-dark={isImage || undefined}>
      <header className={styles.head} data-narrow={narrow || undefined}>
        <h2 dir="auto" title={item.name}>
          {item.name}
        </h2>
        {previewIndex >= 0 && previewFiles.length > 1 && <Stepper model={model} />}
        <DownloadButton light={isImage} download={download} />
        <button
          type="button"
          className={controls.iconButton}
          title={driveText('close')}
          aria-label={driveText('close')}
          onClick={model.closePreview}
        >
          <Icon icon={X} size={20} />
        </button>
      </header>
      {/* Gets the keyboard focus first, so that the user can scroll the preview with the keyboard. */}
      <div
        ref={stage}
        className={styles.stage}
        data-kind={isSeen ? preview.kind : undefined}
        tabIndex={-1}
        data-autofocus
      >
        {drawBody()}
      </div>
    </div>
  );
}

export function DrivePreviewModal({ model }: { model: DrivePanelModel }) {
  const { previewOpen, detail } = model.state;
  if (!previewOpen || !detail) return null;
  return (
    <Dialog
      opened
      fullScreen
      withCloseButton={false}
      // The preview handles Escape itself, so that the controls inside it can use the key first.
      closeOnEscape={false}
      // The view that opened the preview restores the keyboard focus.
      returnFocus={false}
      onClose={model.closePreview}
      onKeyDown={selectPreviewedText}
      radius={0}
      padding={0}
      transitionProps={{ duration: 0 }}
      classNames={{ content: styles.content, body: styles.body }}
      aria-label={detail.name}
    >
      <Preview model={model} item={detail} />
    </Dialog>
  );
}
