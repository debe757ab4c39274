/*
 * Draws the panel that lists captures on this device or recordings in the cloud, and starts new
 * ones. `useClipsPanelControls` supplies one `controls` object, which the still, video, drop and
 * request hooks share, so they work with the same busy state and errors. Captures come from the
 * engine's `history`; `localList` and then `filterCaptures` narrow them for the local grid, while
 * the cloud grid gets its data from props. Buttons, capture requests and answers from separate
 * dialogs all end in the methods of `stills` and `recording`. The panel can stay mounted while
 * `parked`, and it takes focus and reloads from disk when that ends.
 */
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import type { CaptureDialogAnswer } from '../../../common/captureRecords';
import { useOnWindowFocus } from '../../foundation/controls/useInterval';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { platform } from '../../foundation/platform/platform';
import { FoundCount } from '../../foundation/searching/FoundCount';
import { useStableActions } from '../../foundation/useStableActions';
import { fileNameOf } from '../../recorder/captureFileTypes';
import { RecorderDialogs as useRecorderDialogs } from '../../recorder/dialogs/RecorderDialogs';
import { RecorderNav } from '../../recorder/library/RecorderNav';
import type { UploadEntry } from '../../recorder/recorderSlice';
import type { Recording } from '../../recorder/service/recorderRecords';
import { CapturePermissionGate } from '../devices/CapturePermissionGate';
import type { CaptureCommands } from './CaptureButton';
import { ClipsFilters, type ClipsKind } from './ClipsFilters';
import { ClipsHeader } from './ClipsHeader';
import styles from './ClipsPanel.module.css';
import type { ClipsPanelProps } from './ClipsPanelProps';
import { CloudGrid } from './grids/CloudGrid';
import type { CloudActions } from './grids/GridActions';
import { LocalGrid } from './grids/LocalGrid';
import { type LocalCapture, localUploadState, recordingIdOf } from './localCaptures';
import { DropNotice, PanelNotices } from './PanelNotices';
import { useClipRecording } from './recording/useClipRecording';
import { type StillCaptures, useStillCaptures } from './stills/useStillCaptures';
import { useCaptureRequests } from './useCaptureRequests';
import { useClipsPanelControls } from './useClipsPanelControls';
import { useClipsView } from './useClipsView';
import { useDroppedFiles } from './useDroppedFiles';
import { useNavOpen } from './useNavOpen';
import { useUploadedCheck } from './useUploadedCheck';

/**
 * Translates the filter's words into the ones that captures use: the filter says 'screenshot'
 * where a capture says 'image'. 'all' has no entry, so `filterCaptures` has to test for it before
 * it looks here.
 */
const fileKinds = { video: 'video', screenshot: 'image' } as const;

/**
 * Leaves out uploaded captures, because the library shows them. If the recorder is disabled, there is no library, so
 * all captures are returned.
 */
function localList(
  history: readonly LocalCapture[],
  uploads: Readonly<Record<string, UploadEntry>>,
  recorderEnabled: boolean,
): readonly LocalCapture[] {
  if (!recorderEnabled) return history;
  // A capture in any other upload state stays in the list, so it doesn't vanish before its upload
  // is complete.
  return history.filter((capture) => localUploadState(capture, uploads).kind !== 'uploaded');
}

/**
 * Both conditions must hold. The search ignores case and outer spaces and looks at the file name,
 * not at the folders: ' Demo ' becomes 'demo' and finds 'Team-Demo.mp4'. A blank search matches
 * every name.
 */
function filterCaptures(captures: readonly LocalCapture[], kind: ClipsKind, query: string): readonly LocalCapture[] {
  const wanted = query.trim().toLowerCase();
  return captures.filter(
    (capture) =>
      (kind === 'all' || capture.kind === fileKinds[kind]) &&
      (!wanted || fileNameOf(capture.savedPath).toLowerCase().includes(wanted)),
  );
}

/**
 * `annotateFor` and `trimFor` return a function that opens the recording in an editor. Null when the recording can't be
 * annotated or trimmed.
 */
function editorOpeners(
  history: readonly LocalCapture[],
  uploads: Readonly<Record<string, UploadEntry>>,
  busy: boolean,
  stills: StillCaptures,
) {
  // Finds the capture on this device that belongs to a cloud recording, by comparing recording
  // ids. It needs the whole history: the result of `localList` may lack uploaded captures, which
  // are the very ones that have a counterpart in the cloud.
  const twinOf = ({ id }: Recording) => history.find((capture) => recordingIdOf(capture, uploads) === id);
  return {
    annotateFor(recording: Recording) {
      if (busy || recording.kind !== 'screenshot' || recording.deleted) return null;
      const twin = twinOf(recording);
      // The local capture takes precedence over the cloud copy. If it isn't an image, the answer
      // is null and the cloud copy isn't tried.
      if (twin) return twin.kind === 'image' ? () => void stills.openLocalImage(twin) : null;
      // The two flags treat a missing value differently. Without `has_annotations` the recording
      // can't be opened, but without `can_edit` it can, because only an explicit false forbids it.
      const canEdit = recording.has_annotations === true && recording.can_edit !== false;
      return canEdit ? () => void stills.openCloudImage(recording) : null;
    },
    trimFor(recording: Recording) {
      if (busy || recording.deleted) return null;
      const twin = twinOf(recording);
      // Trimming needs the video on this device, so there is no cloud fallback as there is for
      // annotating.
      return twin?.kind === 'video' ? () => void stills.openLocalVideo(twin, 'trim') : null;
    },
  };
}

/** The Clips panel, in which users take screenshots, record videos and find them again. */
export function ClipsPanel(props: ClipsPanelProps) {
  const { recorderEnabled, uploadAllowed, sendToChatAllowed, handoffs, uploads, cloud, engagement } = props;
  const { parked, shortcuts, onLoadCloud, onSetFilter, onOpenInsights, onOpenPreferences } = props;
  const controls = useClipsPanelControls(props);
  const { busy, engine } = controls;
  const { history, isHistoryLoaded, isRecording, loadHistoryFromDisk } = engine;
  const stills = useStillCaptures(controls);
  const recording = useClipRecording(controls);
  // Must come before `useDroppedFiles`, which takes `showUploads` from here.
  const { view, selectClipsView, showUploads } = useClipsView(props);
  const { hint, dropped, dismiss, dropTarget } = useDroppedFiles(controls, showUploads);
  // The openers are built again on each render, so they close over the current history, uploads
  // and busy state. Other builds pass an empty object and therefore offer neither annotating nor
  // trimming.
  const { actions: recorderActions, dialogs } = useRecorderDialogs(
    isDesktopBuild ? editorOpeners(history, uploads, busy, stills) : {},
  );
  const [isNavOpen, setNavOpen] = useNavOpen();
  // Holds the kind for the local list only. The cloud list's kind is part of `cloud.filter`, so
  // changing one leaves the other alone.
  const [localKind, setLocalKind] = useState<ClipsKind>('all');
  // Each list has its own search text, because the library stays filtered while the user looks at the captures on this
  // device.
  const [query, setQuery] = useState('');
  // Starts with the search already applied to the cloud list, so the field and the list agree on
  // mount. After that it follows the typing, and can differ from `cloud.filter.query` until the
  // search is submitted.
  const [cloudQuery, setCloudQuery] = useState(cloud.filter.query);
  const inCloud = view.kind === 'cloud';
  const searchInput = useRef<HTMLInputElement>(null);
  // Runs on mount and whenever `parked` changes. Selecting the old text lets the user replace it
  // simply by typing.
  useEffect(() => {
    if (parked) return;
    searchInput.current?.focus();
    searchInput.current?.select();
  }, [parked]);

  useCaptureRequests(controls, {
    'clips.captureVideo': recording.openVideoSettings,
    'clips.captureRegion': stills.captureArea,
    'clips.captureWindow': stills.openWindowPicker,
    'clips.captureScreen': stills.captureFullScreen,
  });

  // The subscription below is made once, on mount. As an effect event, this function still sees
  // the `stills` and `recording` of the latest render; a plain closure would keep those of the
  // first.
  const takeAnswer = useEffectEvent((answer: CaptureDialogAnswer) => {
    if (answer.kind === 'window-picker') void stills.windowPicked(answer);
    else if (answer.kind === 'video-settings') void recording.applyVideoSettings(answer.settings);
  });
  useEffect(() => platform.screencapture.onCaptureDialogResolved((answer) => takeAnswer(answer)), []);
  useEffect(() => platform.screencapture.onLibraryChanged(() => void loadHistoryFromDisk()), [loadHistoryFromDisk]);
  // The host doesn't report changes that the user makes in the captures folder itself. The list therefore reloads when
  // the panel opens, and when the user returns to the app.
  useEffect(() => {
    if (!parked) void loadHistoryFromDisk();
  }, [parked, loadHistoryFromDisk]);
  useOnWindowFocus(!parked, () => void loadHistoryFromDisk());

  const cardActions = useStableActions({
    openLocalImage: stills.openLocalImage,
    openLocalVideo: stills.openLocalVideo,
    openCloudImage: stills.openCloudImage,
    revealCapture: stills.revealCapture,
    copyCapturePath: stills.copyCapturePath,
    upload: props.onUpload,
    cancelUpload: props.onCancelUpload,
    dismiss,
  });
  // Gives the cloud grid a new object only when one of its two parts changes, not on every render.
  const actions = useMemo<CloudActions>(
    () => ({ ...cardActions, recorder: recorderActions }),
    [cardActions, recorderActions],
  );
  const commands: CaptureCommands = {
    recordVideo: () => void recording.openVideoSettings('panel'),
    captureArea: () => void stills.captureArea('panel'),
    openWindowPicker: () => void stills.openWindowPicker('panel'),
    captureFullScreen: () => void stills.captureFullScreen('panel'),
    captureScrollingRegion: () => void stills.captureScrollingRegion(),
    captureScrollingWindow: () => void stills.captureScrollingWindow(),
    paste: () => void stills.pasteFromClipboard(),
  };

  // Three counts follow from this. With 10 captures, 3 of them uploaded and 2 of the rest matching
  // the filters, `history` has 10, `local` 7 and `shown` 2. If the recorder is disabled, `local`
  // has all 10.
  const local = useMemo(() => localList(history, uploads, recorderEnabled), [history, uploads, recorderEnabled]);
  // The check is enabled only while the local list is visible and the recorder is enabled. It gets
  // the unfiltered history, since `local` already leaves out uploaded captures.
  const uploadedCheck = useUploadedCheck(recorderEnabled && !inCloud, history, uploads, props.onCheckUploaded);
  const shown = useMemo(() => filterCaptures(local, localKind, query), [local, localKind, query]);
  const body = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: shows the results of a new search or filter from the top
  useEffect(() => {
    if (body.current) body.current.scrollTop = 0;
  }, [query, localKind]);
  // The cloud count is valid only for the search that produced it. If 12 items are loaded for
  // 'demo' and the user types 'demos', the count is null until a list for 'demos' has loaded. The
  // local list is filtered as the user types, so it needs no such wait.
  const isCountKnown = !inCloud || (cloud.phase === 'loaded' && cloud.filter.query === cloudQuery);
  return (
    <section className={styles.panel} {...(isDesktopBuild && dropTarget)}>
      {isNavOpen && (
        <RecorderNav
          view={view}
          recorderEnabled={recorderEnabled}
          onOpenInsights={onOpenInsights}
          onOpenPreferences={onOpenPreferences}
          localCount={local.length}
          onSelect={(next) => {
            controls.setError('');
            selectClipsView(next);
          }}
          onCollapse={() => setNavOpen(false)}
        />
      )}
      <div className={styles.main}>
        <ClipsHeader
          view={view}
          cloud={cloud}
          recorderEnabled={recorderEnabled}
          shortcuts={shortcuts}
          onSetFilter={onSetFilter}
          busy={busy}
          isRecording={isRecording}
          commands={commands}
          localCount={isHistoryLoaded ? shown.length : null}
          onShowNav={isNavOpen ? undefined : () => setNavOpen(true)}
        />
        <ClipsFilters
          searchInput={searchInput}
          query={inCloud ? cloudQuery : query}
          kind={inCloud ? cloud.filter.kind : localKind}
          onQuery={inCloud ? setCloudQuery : setQuery}
          onSearch={inCloud ? (text) => onSetFilter({ query: text }) : undefined}
          onKind={(kind) => (inCloud ? onSetFilter({ kind }) : setLocalKind(kind))}
        />
        <FoundCount
          search={(inCloud ? cloudQuery : query).trim()}
          count={isCountKnown ? (inCloud ? cloud.items : shown).length : null}
          hasMore={inCloud && cloud.cursor !== null}
        />
        {/* The key makes each list begin at the top. Otherwise, it would be scrolled as far as the previous one. */}
        <div ref={body} key={view.kind} className={styles.body}>
          <PanelNotices controls={controls} saveUnsaved={recording.saveUnsaved} />
          {inCloud ? (
            <CloudGrid
              cloud={cloud}
              dropped={dropped}
              history={history}
              uploads={uploads}
              engagement={engagement}
              sendToChatAllowed={sendToChatAllowed}
              handoffs={handoffs}
              actions={actions}
              onLoad={onLoadCloud}
            />
          ) : (
            <LocalGrid
              uploads={uploads}
              uploadedCheck={uploadedCheck}
              recorderEnabled={recorderEnabled}
              uploadAllowed={uploadAllowed}
              query={query}
              actions={actions}
              captures={shown}
              localCount={local.length}
              historyCount={history.length}
              isHistoryLoaded={isHistoryLoaded}
            />
          )}
        </div>
      </div>
      <DropNotice hint={hint} />
      <CapturePermissionGate {...recording.gate} />
      {recorderEnabled && dialogs}
    </section>
  );
}
