/*
 * Shows a video with its annotations and a trim timeline, and passes the combined edits to the
 * save callbacks. The document hook holds segments, annotations, selection and zoom, and the
 * playback hook supplies the playhead. Both feed the annotation layer, the side panel, the seek
 * bar and the timeline. Save, undo and redo from buttons, shortcuts and the command ref share the
 * same stable actions, which first commit text in the open text field and then work with the state
 * rendered after that. A save locks editing until its promise settles.
 */
import { useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { FRAMES_PER_SECOND } from '../../common/recordingFormat';
import { letterOf } from '../../renderer/foundation/controls/letterOf';
import { useStableActions } from '../../renderer/foundation/useStableActions';
import { alignToPixels } from '../alignToPixels';
import { isTypingIn } from '../isTypingIn';
import type { EditorTool } from '../model/toolBar';
import type { EditorCommandsRef } from '../useEditorCommands';
import { AnnotateToolBar } from './AnnotateToolBar';
import { AnnotationControls } from './annotations/AnnotationControls';
import { AnnotationOverlay } from './annotations/AnnotationOverlay';
import { AnnotationSidePanel } from './annotations/AnnotationSidePanel';
import { useVideoAnnotations } from './annotations/useVideoAnnotations';
import { isVisibleAt, type VideoAnnotation } from './annotations/videoAnnotations';
import { probeDuration } from './probeDuration';
import { SeekBar } from './SeekBar';
import { type SavePhase, savingText } from './savingText';
import { type ClipSegment, coversWholeClip, keptDuration } from './segments/clipSegments';
import { nextKeptTime, toOutputTime, toSourceTime } from './segments/clipTime';
import { TrimToolBar } from './TrimToolBar';
import type { LaneSize } from './timeline/extractThumbnails';
import { TrimTimeline } from './timeline/TrimTimeline';
import { useLaneSize } from './timeline/useLaneSize';
import { useClipPlayback } from './useClipPlayback';
import { useDisplaySize } from './useDisplaySize';
import { roundLaneWidth, useTimelineData } from './useTimelineData';
import { useVideoDocument } from './useVideoDocument';
import { useVideoDraft, type VideoDraft } from './useVideoDraft';
import styles from './VideoEditor.module.css';
import { buildSavePayload, type VideoSavePayload } from './videoSavePayload';

/**
 * `annotate` shows the side panel and the seek bar and allows drawing. `trim` replaces them with
 * the timeline, and the existing annotations stay visible on the video.
 */
export type VideoMode = 'annotate' | 'trim';
/**
 * The editor stays locked until this promise settles, whether it resolves or rejects.
 */
type SaveVideo = (edit: VideoSavePayload) => Promise<void>;

interface VideoEditorProps {
  videoUrl: string;
  /**
   * In milliseconds, unlike the other times here, which are in seconds. Used only if the player
   * reports no finite duration.
   */
  knownDurationMs?: number | undefined;
  mode?: VideoMode;
  onModeChange: (mode: VideoMode) => void;
  /** Message of the last failed save. Empty when there is none. */
  saveError?: string;
  onDirtyChange: (isDirty: boolean) => void;
  draft?: VideoDraft | undefined;
  onDraft: (draft: VideoDraft) => void;
  onSave: SaveVideo;
  /**
   * Without this callback, the editor doesn't offer the `save-to-recorder` command, and the
   * shortcut for it does nothing. The same holds for `onSendToChat` and `send-to-chat`.
   */
  onSaveToRecorder?: SaveVideo | undefined;
  onSendToChat?: SaveVideo | undefined;
  /** Name of the chat for which the video was opened, if any. */
  sendToName?: string | undefined;
  savePhase?: SavePhase;
  commandsRef: EditorCommandsRef;
}

/**
 * In seconds. Playhead positions that are closer together than this count as equal, so rounding by
 * the player doesn't cause a seek.
 */
const SAME_TIME = 0.001;

/** Handles Ctrl+Z, Ctrl+Shift+Z, Ctrl+Y, Ctrl+S and Ctrl+Shift+S. */
function useEditorKeys(actions: Record<'undo' | 'redo' | 'save' | 'copyLink', () => void>): void {
  // The effect depends on the four functions and not on the object around them, so a new object
  // with the same functions doesn't register the listener again.
  const { undo, redo, save, copyLink } = actions;
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      // Accepts the Cmd key as well as Ctrl. Keys pressed while typing are left to the text field,
      // which has its own undo.
      if ((!event.ctrlKey && !event.metaKey) || isTypingIn(event.target)) return;
      const keys = event.shiftKey ? { z: redo, y: redo, s: copyLink } : { z: undo, y: redo, s: save };
      // A Map finds only the three letters listed above. Indexing the object directly could also
      // reach names inherited from `Object.prototype`.
      const action = new Map(Object.entries(keys)).get(letterOf(event));
      if (!action) return;
      // Runs only after a match, so other browser shortcuts keep working, while Ctrl+S doesn't
      // open the browser's own save dialog.
      event.preventDefault();
      action();
    };
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [undo, redo, save, copyLink]);
}

/** Editor for annotating and trimming a video. The save callbacks receive the edits and write the file. */
export function VideoEditor(props: VideoEditorProps) {
  const { videoUrl, knownDurationMs = 0, onSave, onSaveToRecorder, onSendToChat, savePhase = 'copying' } = props;
  const player = useRef<HTMLVideoElement>(null);
  const viewport = useRef<HTMLDivElement>(null);
  const container = useRef<HTMLDivElement>(null);
  // Handed down to the text field as `finishRef`. `withTypedText` calls it if it is set. While it
  // is null, there is no text to commit.
  const finishTyping = useRef<(() => void) | null>(null);
  // The prop counts only for the first render. After that, `switchTo` changes this state and
  // reports the new mode through `onModeChange`.
  const [mode, setMode] = useState<VideoMode>(props.mode ?? 'annotate');
  // In seconds. 0 means that the duration isn't known yet: the timeline stays hidden, and the seek
  // bar doesn't offer trimming.
  const [duration, setDuration] = useState(0);
  const [isSaving, setSaving] = useState(false);
  // Stays at zero until the timeline reports the size of its lane through `resizeLane`.
  const [lane, setLane] = useState<LaneSize>({ width: 0, height: 0 });
  const isTrimming = mode === 'trim';
  /** False during a save, because new annotations would be missing in the file, and lost when the window closes. */
  const canDraw = !isTrimming && !isSaving;

  // Hides the browser's global `document` within this component. Code here that needs the page
  // must use `window.document`.
  const document = useVideoDocument(duration, props.draft);
  const { segments, annotations, selection, zoom } = document;
  const playback = useClipPlayback(player, segments, duration);
  const { isPlaying, playhead } = playback;
  // Annotations are stored in pixels of the displayed picture. The size is therefore fixed while
  // the document holds any of them, because at another size they would no longer match the
  // picture.
  const [displaySize, startFitting] = useDisplaySize({
    player,
    viewport,
    fitsHeight: isTrimming && duration > 0,
    isFixed: document.holdsAnnotations,
    firstSize: props.draft?.size,
  });
  const align = () => container.current && alignToPixels(container.current);
  const measured = useLaneSize(container, align);
  // The returned size isn't needed here. The viewport is watched too, because a change of its size
  // can move the container without resizing it.
  useLaneSize(viewport, align);
  // Null until the container has a width. The overlay isn't rendered before that, and the controls
  // show only their input surface.
  const containerSize = measured.width > 0 ? measured : null;
  // `clipEnd` is the end of the last kept part: with parts 0–4 and 6–9 it is 9, although only 7
  // seconds are kept. If no part is left, there is no limit.
  const layer = useVideoAnnotations({
    isActive: canDraw,
    records: annotations,
    steps: document.annotationSteps,
    time: playhead,
    duration,
    clipEnd: segments.at(-1)?.end ?? Number.POSITIVE_INFINITY,
    container,
    containerSize,
    player,
  });
  // The later key wins, so the draft receives the layer's `typedRecords` in place of the
  // annotations in the document.
  useVideoDraft({ ...document, annotations: layer.typedRecords }, displaySize, props.onDraft);
  const timeline = useTimelineData({
    isTrimming,
    address: videoUrl,
    duration,
    segments,
    zoom,
    lane,
  });

  // Runs when the metadata has loaded. A video's duration can be NaN or infinite. In that case,
  // the known duration is used, so 9000 ms become 9 seconds. If that is 0 as well, the duration is
  // probed, and `duration` stays 0 until the probe has finished.
  const findDuration = async () => {
    startFitting();
    const clip = player.current;
    if (!clip) return;
    const known = Number.isFinite(clip.duration) && clip.duration > 0 ? clip.duration : knownDurationMs / 1000;
    setDuration(known > 0 ? known : await probeDuration(clip));
  };

  const { isDirty } = document;
  // Calls the newest `onDirtyChange` without being a dependency of the effect. The parent
  // therefore hears about a changed flag, not about each new callback that it passes.
  const tellDirty = useEffectEvent(props.onDirtyChange);
  useEffect(() => void tellDirty(isDirty), [isDirty]);

  // While the user annotates, the player must not show a removed part, because the saved video won't contain it. If
  // the playhead is at the end, it returns to the start. New annotations begin at the playhead, so they would be visible
  // only for a moment.
  const returnToKept = useEffectEvent(() => {
    // In trim mode, removed parts may be shown. If no part is kept, there is no place to go, and
    // the playhead stays.
    const [first] = segments;
    if (isTrimming || !first) return;
    // The video player rounds times, so after a drag to the end, the playhead can be slightly before it.
    const kept = nextKeptTime(segments, playhead + SAME_TIME / 2) ?? first.start;
    // Inside a kept part, the two values differ only by the added half tolerance: 2 gives 2.0005,
    // so there is no seek. With parts 0–4 and 6–9, a playhead at 5 moves to 6, and one at 8.9998
    // counts as past the end and returns to 0.
    if (Math.abs(kept - playhead) >= SAME_TIME) playback.seek(kept);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a change of the mode or segments can leave the playhead in a removed part
  useEffect(() => returnToKept(), [mode, segments]);

  // Shared by all three ways to save. A second call during a save is ignored, and so is a call
  // without a handler.
  const save = async (handler: SaveVideo | undefined) => {
    if (isSaving || !handler || !player.current) return;
    // Built before anything is awaited, so the handler receives the edits as they were when the
    // save began.
    const edit = buildSavePayload(player.current, annotations, segments, duration);
    playback.pause();
    setSaving(true);
    try {
      await handler(edit);
    } finally {
      // Also runs after a failure, as the editor would otherwise stay locked. `saveError` is
      // displayed only when this is false again.
      setSaving(false);
    }
  };
  /** Undoes or redoes a step. Ends the current drag first, because the drag would otherwise continue to draw. */
  const step = (direction: 'undo' | 'redo') => {
    // Checked before the drag is ended, so a shortcut that has nothing to undo or redo doesn't
    // interrupt drawing.
    if (isSaving || !(direction === 'undo' ? document.canUndo : document.canRedo)) return;
    layer.leave();
    document[direction]();
  };
  // These functions run with the values of the newest render. The wrappers in `actions` depend on
  // this: after they commit typed text, `latest.save` sees the annotations that include it,
  // whereas a direct call to `save` would still use those from before.
  const latest = useStableActions({
    undo: () => step('undo'),
    redo: () => step('redo'),
    save: () => save(onSave),
    copyLink: () => save(onSaveToRecorder),
    send: () => save(onSendToChat),
  });
  /** Commits the text that the user is typing, and then calls `act`. Otherwise, a save would miss this text. */
  const withTypedText = (act: () => unknown) => {
    // `flushSync` renders the committed text at once. With a normal state update, `act` would run
    // before the next render and work with the old annotations.
    flushSync(() => finishTyping.current?.());
    act();
  };
  // Ends everything that belongs to the old mode first: playback, a drag of a segment boundary,
  // and drawing. After a switch to `annotate`, the effect above moves the playhead out of a
  // removed part.
  const switchTo = (next: VideoMode) => {
    playback.pause();
    document.endBoundaryGesture();
    layer.leave();
    setMode(next);
    props.onModeChange(next);
  };
  const actions = useStableActions({
    save: () => withTypedText(latest.save),
    copyLink: () => withTypedText(latest.copyLink),
    send: () => withTypedText(latest.send),
    undo: () => withTypedText(latest.undo),
    redo: () => withTypedText(latest.redo),
    clear() {
      if (isSaving) return;
      layer.leave();
      // An empty list is returned as it is, because a new empty array would count as a change and
      // add an undo step.
      document.annotationSteps.change((now) => (now.length > 0 ? [] : now));
    },
    selectTool: (tool: EditorTool) => layer.selectTool(tool),
    annotate: () => switchTo('annotate'),
    trim: () => switchTo('trim'),
    selectRecord(record: VideoAnnotation) {
      layer.select([record.id]);
      // Seeks only if the annotation isn't visible now. For one shown from 2 to 4 seconds, a
      // playhead at 3 stays, and one at 7 goes to 2.
      if (!isVisibleAt(record, playhead)) playback.seek(record.startTime);
    },
    deleteRecord: (record: VideoAnnotation) => layer.remove([record.id]),
    // Only selects the span and shows its start. Whether it is kept or removed is decided by a
    // separate command.
    selectQuietSpan(span: ClipSegment) {
      document.setSelection(span);
      playback.seek(span.start);
    },
    resizeLane: (size: LaneSize) => setLane(roundLaneWidth(size)),
  });

  // Has no dependency list, so the commands are set again after each render. Optional commands are
  // left out entirely if their callback is missing, so a caller can tell from the key whether a
  // command exists.
  useImperativeHandle(props.commandsRef, () => ({
    save: actions.save,
    ...(onSaveToRecorder && { 'save-to-recorder': actions.copyLink }),
    ...(onSendToChat && { 'send-to-chat': actions.send }),
    'clear-annotations': actions.clear,
    undo: actions.undo,
    redo: actions.redo,
  }));
  useEditorKeys(actions);

  const saving = {
    isSaving,
    sendToName: props.sendToName,
    canCopyLink: onSaveToRecorder !== undefined,
    canSend: onSendToChat !== undefined,
    onSave: actions.save,
    onCopyLink: actions.copyLink,
    onSend: actions.send,
  };
  // For an untouched video of 9 seconds, the trim tool bar receives 0 kept seconds, not 9. A
  // single annotation is enough to make it 9.
  const isUnedited = annotations.length === 0 && coversWholeClip(segments, duration);
  // The seek bar counts in output time, the timeline in source time. With parts 0–4 and 6–9, the
  // seek bar has a length of 7, shows the source time 7 as 5, and turns a seek to 5 back into 7.
  // During a save, the body is inert, and the timeline, which lies outside it, is disabled
  // separately.
  return (
    <div className={styles.editor}>
      {isTrimming ? (
        <TrimToolBar
          {...saving}
          savePhase={savePhase}
          keptSeconds={isUnedited ? 0 : keptDuration(segments)}
          onAnnotate={actions.annotate}
        />
      ) : (
        <AnnotateToolBar
          {...saving}
          tool={layer.tool}
          onSelectTool={actions.selectTool}
          canUndo={document.canUndo && !isSaving}
          canRedo={document.canRedo && !isSaving}
          onUndo={actions.undo}
          onRedo={actions.redo}
          canClear={annotations.length > 0 && !isSaving}
          onClear={actions.clear}
        />
      )}
      {props.saveError && !isSaving && (
        <p className={styles.error} role="alert">
          {props.saveError}
        </p>
      )}
      {isSaving && !isTrimming && (
        <p className={styles.saving} role="status">
          {savingText(savePhase, keptDuration(segments))}
        </p>
      )}
      <div className={styles.body} inert={isSaving}>
        {!isTrimming && (
          <AnnotationSidePanel
            records={annotations}
            selectedIds={layer.selection}
            currentTime={playhead}
            onSelect={actions.selectRecord}
            onDelete={actions.deleteRecord}
            isPlaying={isPlaying}
            onTogglePlay={playback.toggle}
          />
        )}
        <div className={styles.work}>
          <div ref={viewport} className={styles.viewport}>
            <div ref={container} className={styles.container} style={displaySize ?? undefined}>
              <video
                ref={player}
                className={styles.player}
                data-fitted={displaySize !== null || undefined}
                src={videoUrl}
                preload="auto"
                playsInline
                onLoadedMetadata={findDuration}
                {...playback.events}
              />
              {containerSize && (
                <AnnotationOverlay
                  records={annotations}
                  time={playhead}
                  isPlaying={isPlaying}
                  typingId={layer.typed?.id}
                  size={containerSize}
                  player={player}
                />
              )}
              <AnnotationControls
                layer={layer}
                isActive={canDraw}
                size={containerSize}
                segments={segments}
                steps={document.annotationSteps}
                finishRef={finishTyping}
              />
            </div>
          </div>
          {!isTrimming && (
            <SeekBar
              isPlaying={isPlaying}
              isSaving={isSaving}
              canTrim={duration > 0}
              time={segments.length > 0 ? toOutputTime(segments, playhead) : playhead}
              length={keptDuration(segments)}
              onTogglePlay={playback.toggle}
              onSeek={(time) => playback.seek(toSourceTime(segments, time))}
              onTrim={actions.trim}
            />
          )}
        </div>
      </div>
      {isTrimming && duration > 0 && (
        <div className={styles.timeline}>
          <TrimTimeline
            duration={duration}
            segments={segments}
            currentTime={playhead}
            selection={selection}
            fps={FRAMES_PER_SECOND}
            {...timeline}
            zoom={zoom}
            isPlaying={isPlaying}
            canUndo={document.canUndo}
            canKeepSelection={document.canKeep}
            canRemoveSelection={document.canRemove}
            disabled={isSaving}
            onSelectionChange={document.setSelection}
            onSeek={playback.seek}
            onScrub={playback.seek}
            onScrubbingChange={playback.setScrubbing}
            onBoundaryChange={document.changeBoundary}
            onBoundaryGestureEnd={document.endBoundaryGesture}
            onSelectQuietSpan={actions.selectQuietSpan}
            onZoomChange={document.setZoom}
            onLaneResize={actions.resizeLane}
            onTogglePlay={playback.toggle}
            onUndo={actions.undo}
            onKeepSelection={document.keep}
            onRemoveSelection={document.remove}
          />
        </div>
      )}
    </div>
  );
}
