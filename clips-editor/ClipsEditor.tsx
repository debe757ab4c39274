/*
 * Shows a single capture in the editor that fits its kind. The payload is requested when the
 * module is evaluated, and an effect moves it into state once the component is mounted. Until then
 * a placeholder is shown, and afterwards an image or a lazily loaded video host gets the payload
 * and the bridge. The video host reports its mode back, which can change the window title.
 */
import { lazy, Suspense, useEffect, useState } from 'react';
import type { EditorPayload } from '../common/captureRecords';
import type { AppThemeBridge, ClipsEditorBridge } from '../common/editorBridge';
import { translator } from '../renderer/foundation/text/translator';
import { applyAppearance } from '../renderer/foundation/theme/applyStoredAppearance';
import styles from './ClipsEditor.module.css';
import { EditorPlaceholder } from './EditorPlaceholder';
import { editorLog } from './editorLog';
import { ImageHost } from './host/ImageHost';
import { HOST_TAG } from './host/saveImageCapture';
import type { VideoMode } from './video/VideoEditor';

declare global {
  interface Window {
    /**
     * Optional, because the page can run without the bridges, so each use has to check for them.
     */
    clipsEditor?: ClipsEditorBridge;
    appTheme?: AppThemeBridge;
  }
}

/** The code of the video editor is loaded only when a video is opened. */
const VideoHost = lazy(() => import('./host/VideoHost').then((module) => ({ default: module.VideoHost })));

/** Requests the capture while the page is still starting, to show the capture sooner. */
const firstPayload = window.clipsEditor?.getPayload();

function useAppTheme(): void {
  useEffect(() => {
    const { appTheme } = window;
    const apply = (isDark: boolean) => applyAppearance(isDark ? 'dark' : 'light');
    // If the request fails, the page keeps its initial theme.
    appTheme?.isDark().then(apply, () => {});
    // React calls the returned value as the cleanup of the effect, so `onChanged` has to return a
    // function or undefined.
    return appTheme?.onChanged(apply);
  }, []);
}

function titleOf(payload: EditorPayload | null, mode: VideoMode | null): string {
  // The mode reported by the video host wins over the one in the payload, which counts only while
  // `mode` is still null. An image never gets the trim title.
  const isTrim = payload?.kind === 'video' && (mode ?? payload.mode) === 'trim';
  const name = payload?.kind === 'video' ? payload.name : payload?.title;
  const title = translator.__(isTrim ? 'clips_editor_trim_clip_title' : 'clips_editor_annotation_editor');
  return name ? `${title} — ${name}` : title;
}

/** The page of an editor window, which edits a single capture. */
export function ClipsEditor() {
  const [bridge] = useState(() => window.clipsEditor);
  const [payload, setPayload] = useState<EditorPayload | null>(null);
  const [mode, setMode] = useState<VideoMode | null>(null);
  useAppTheme();
  useEffect(() => {
    if (!firstPayload) return editorLog.error(HOST_TAG, 'the editor bridge is missing');
    firstPayload.then(setPayload, (error) => editorLog.error(HOST_TAG, 'no payload', error));
  }, []);
  const title = titleOf(payload, mode);
  // Depends on the finished string, so the document title is written only when the text differs,
  // not on each render.
  useEffect(() => {
    document.title = title;
  }, [title]);

  if (!bridge || !payload) return <EditorPlaceholder text={translator.__('clips_editor_loading')} isLoading />;
  return (
    <main className={styles.body}>
      {payload.kind === 'image' ? (
        <ImageHost payload={payload} bridge={bridge} />
      ) : (
        <Suspense fallback={<EditorPlaceholder text={translator.__('clips_editor_loading')} isLoading />}>
          <VideoHost payload={payload} bridge={bridge} onModeChange={setMode} />
        </Suspense>
      )}
    </main>
  );
}
