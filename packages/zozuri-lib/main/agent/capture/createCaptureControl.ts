/*
 * Runs the life of a capture: it opens the panel, starts page audio and transcription, files the
 * incoming lines, and on stop hands the meeting to the note finalizer. One `meeting` record is
 * current at a time; a new capture replaces it, and a resumed one continues it. Stopped meetings
 * stay in `unwritten` until their transcription has drained, so late lines still reach the right
 * record. `state.stats.active` tells the functions here whether a capture runs. Starting and
 * stopping also update the call gate, which is shared through `context`.
 */
import { isPlainObject } from '../../../../../common/isRecord';
import { messageOf } from '../../../../../common/messageOf';
import { monotonicTime } from '../../../../../common/monotonicTime';
import { textOrEmpty } from '../../../../../common/textOrEmpty';
import { zozuriChannels as channels } from '../../../../../common/zozuri/zozuriChannels';
import type {
  PageAudioStart,
  TranscriptEvent,
  TranscriptGap,
  TranscriptLine,
} from '../../../../../common/zozuri/zozuriRecords';
import { resolveCaptureWorkletUrl } from '../../resolveCaptureWorkletUrl';
import { HIGH_CONFIDENCE, isAudioActive } from '../gate/gateRules';
import type { CaptureControl, ManagerContext } from '../managerContext';
import { createCloseGuard } from './closeGuard';
import { createNoteFinalizer, type MeetingRecord, newMeeting } from './finalizeNote';
import { createMicrophoneChoice } from './microphoneChoice';
import { gapTurn, insertTurn, segmentsOf, turnTiming } from './sessionTurns';

const CALL_END_LOOK_MS = 5000;
const KEEP_ALIVE_MS = 60_000;
const MINIMIZE_AGAIN_MS = 300;
const ECHOES_BEFORE_HINT = 3;

type StopOptions = Parameters<CaptureControl['stopZozuriCapture']>[0];

/** Starts, pauses and stops captures. Only one capture can run at a time. */
export function createCaptureControl(context: ManagerContext): CaptureControl {
  const { log, options, surface } = context;
  const service = options.deepgramService;
  const microphone = createMicrophoneChoice(context);
  const finalizer = createNoteFinalizer(context);

  // Handed out by reference in the returned object. Each start replaces `stats`, so callers must
  // read it through `state` and not keep the inner object.
  const state: CaptureControl['state'] = { stats: { active: false, agentRestarts: 0, lastHint: null } };
  let meeting = newMeeting();
  /** Stopped meetings whose last words are still being transcribed. */
  const unwritten = new Set<MeetingRecord>();
  let isPaused = false;
  let lastFinalAt: number | null = null;
  let echoes = 0;
  let callEndTicker: NodeJS.Timeout | undefined;
  let keepAliveTicker: NodeJS.Timeout | undefined;

  function tellAgent(isActive: boolean, when: string): void {
    const isDelivered = context.sendToAgent('rendererMicHint', { active: isActive });
    state.stats.lastHint = { active: isActive, at: Date.now() };
    log('log', `[zozuri][diag] mic hint → agent active=${isActive} (${when}) delivered=${isDelivered}`);
  }

  // Does nothing without a running capture, so a caller may repeat it at any time. The preferred
  // microphone is looked up on each call, which lets a repeated request pick up a changed choice.
  function askPageForSound(): void {
    if (!state.stats.active) return;
    const start: PageAudioStart = {
      workletModuleUrl: resolveCaptureWorkletUrl(),
      preferredDeviceId: microphone.preferred(),
      wantsLevels: options.panelEnabled !== false,
    };
    context.sendToMain(channels.startPageAudio, start);
  }

  async function startTranscription(): Promise<boolean> {
    if (!service?.startCapture) return false;
    log('log', '[zozuri] starting local transcription capture');
    try {
      // The meeting number goes along because `handleTranscript` matches it against `capture` on
      // each line to find the meeting.
      return Boolean(await service.startCapture(meeting.number));
    } catch (error) {
      log('error', `[zozuri] transcription did not start: ${messageOf(error)}`);
      return false;
    }
  }

  /** Stops the transcription of a meeting. The last lines can still arrive afterwards. */
  function stopTranscription(of: MeetingRecord): void {
    // Added before any waiting, so that lines arriving during the stop still find their meeting.
    // The new promise includes the previous `drain`, because a resumed meeting can be stopped more
    // than once. `allSettled` removes the meeting even when the stop is rejected.
    unwritten.add(of);
    of.drain = Promise.allSettled([of.drain, service?.stopCapture?.()]).then(() => unwritten.delete(of));
  }

  // Used for new and resumed captures alike, so it resets what belongs to one run and keeps the
  // turns, the note and the first start time.
  function beginCapture(): void {
    const now = monotonicTime();
    context.callEnd.clear();
    context.gate.state.decidedAt = Date.now();
    // A resumed meeting keeps its first start, so its turns stay on one timeline.
    meeting.startedAt ??= now;
    meeting.endedAt = null;
    // A resumed meeting may already have been finalized. Without these two resets, `finalizeNote`
    // would return the old promise and the close guard would close without asking.
    meeting.finalizing = null;
    meeting.hasNote = false;
    meeting.finals = 0;
    meeting.errors = 0;
    lastFinalAt = null;
    isPaused = false;
    // `active` has to be true before `askPageForSound` runs below, because that function returns
    // early otherwise.
    state.stats = { active: true, agentRestarts: 0, lastHint: null };
    // Resuming is allowed while a capture runs, so an old timer may exist. Without clearing it,
    // two would tick and `stopZozuriCapture` could clear just the newer one.
    clearInterval(callEndTicker);
    callEndTicker = setInterval(() => context.callEnd.checkWallClockCallEnd(), CALL_END_LOOK_MS);
    log('log', '[zozuri] sending start-capture to renderer');
    // Converts the monotonic start to wall-clock time. With `now` at 50,000 and a start at 20,000,
    // the event carries the current date minus 30,000 ms. For a first start the difference is
    // zero.
    context.emit('capture:start', { startedAt: Math.round(Date.now() - (now - meeting.startedAt)) });
    askPageForSound();
    void startTranscription();
    tellAgent(true, 'capture start');
    clearInterval(keepAliveTicker);
    keepAliveTicker = setInterval(() => {
      log('log', '[zozuri] rendererMicHint keepalive sent (preventing TTL expiry on long call)');
      context.sendToAgent('rendererMicKeepAlive', {});
    }, KEEP_ALIVE_MS);
  }

  /** Starts a capture. Returns false when another capture is running or, without `force`, when no call is detected. */
  function triggerZozuriCapture({
    inactive = false,
    force = false,
    preserveCurrentNoteDir: isSameNote = false,
    note,
  }: Parameters<CaptureControl['triggerZozuriCapture']>[0]): boolean {
    const { confidence } = context.current;
    const audioActive = isAudioActive(context.current);
    const highConfidence = confidence >= HIGH_CONFIDENCE;
    const seen = `audioActive=${audioActive} confidence=${confidence} highConfidence=${highConfidence}`;
    log('log', `[zozuri] triggerZozuriCapture called, ${seen} force=${force}`);
    // Either active audio or high confidence is enough without `force`; the capture is refused
    // when both are missing.
    if (!force && !audioActive && !highConfidence) return false;
    // Checked before `meeting` is replaced, so a refused start leaves the running meeting as it
    // is. A resume passes this check.
    if (!isSameNote && state.stats.active) {
      log('log', '[zozuri] triggerZozuriCapture ignored — a capture is already running');
      context.emit('capture:focus-requested');
      return false;
    }
    const { mainWindow } = options;
    // Read before `surface.open`, which can itself restore the main window.
    const wasMinimized = !!mainWindow && !mainWindow.isDestroyed() && mainWindow.isMinimized();
    echoes = 0;
    // Has to precede `beginCapture`, which writes to the current record. `note` is called just for
    // a new meeting; without it, `newMeeting` creates a fresh local note.
    if (!isSameNote) meeting = newMeeting(note?.());
    surface.open({ inactive });
    if (!isSameNote && options.panelEnabled !== false) {
      context.notes.show(meeting.note);
      // Runs in the background, so the capture starts without waiting for the search.
      if (!note) void goOnWithCurrentNote(meeting);
    }
    beginCapture();
    surface.setListeningState(true);
    // On some systems, opening the capture panel also restores the minimised main window. So the main window is
    // minimised again.
    if (inactive && wasMinimized) setTimeout(minimizeMainWindowAgain, MINIMIZE_AGAIN_MS);
    return true;
  }

  /** Adds the capture to the note that the user has prepared for the current calendar event, if there is one. */
  async function goOnWithCurrentNote(of: MeetingRecord): Promise<void> {
    // A failed search counts as no prepared note. The capture then keeps the note it started with.
    const found = await context.notes.findCurrentNote().catch(() => null);
    // If the first transcript line has already created a note for this capture, the capture keeps that note.
    if (!found || of !== meeting || of.note.folder) return;
    of.note = found;
    context.notes.show(found);
  }

  function minimizeMainWindowAgain(): void {
    const { mainWindow } = options;
    if (!mainWindow || mainWindow.isDestroyed() || mainWindow.isMinimized()) return;
    mainWindow.minimize();
    log('log', '[zozuri] re-minimized main window after panel open');
  }

  function logSummary(reason: string): void {
    const now = monotonicTime();
    const { agentRestarts } = state.stats;
    const secondsSince = (time: number | null) => (time === null ? 'never' : Math.round((now - time) / 1000));
    log(
      'log',
      `[zozuri][diag] capture summary reason=${reason} elapsedSec=${secondsSince(meeting.startedAt)}`,
      `transcriptFinals=${meeting.finals} errorTranscripts=${meeting.errors} lastFinalAgoSec=${secondsSince(lastFinalAt)}`,
      `agentRestartsDuringCapture=${agentRestarts} agentRunning=${context.process.getStatus().isRunning}`,
    );
  }

  // Can also be called when nothing is running, as the close guard does for a panel that is merely
  // open. The steps still run, but the summary is logged just for an active capture.
  function stopZozuriCapture({ callEndAutoGenerate = false, reason = 'unspecified' }: StopOptions): void {
    const { confidence, diagnostics } = context.current;
    const others = diagnostics.otherRecorderNames;
    const details = [
      callEndAutoGenerate && ' (call-end auto-generate)',
      Array.isArray(others) && others.length > 0 && ` otherRecorders=${others.join(',')}`,
      ` tier=${diagnostics.tier || '-'} micApps=${diagnostics.micInputApps?.join('|') || '-'}`,
    ];
    log('log', `[zozuri] stopZozuriCapture called reason=${reason}${details.filter(Boolean).join('')}`);
    clearInterval(keepAliveTicker);
    clearInterval(callEndTicker);
    isPaused = false;
    // A second stop keeps the first end time. A record that was never started gets none.
    if (meeting.startedAt !== null) meeting.endedAt ??= monotonicTime();
    const wasActive = state.stats.active;
    state.stats.active = false;
    context.emit('capture:stop');
    context.sendToMain(channels.stopPageAudio);
    // Must come before `fileMeeting`, because the finalizer reads `meeting.drain` as soon as it is
    // called. In the other order it would not wait for the last lines of this run.
    stopTranscription(meeting);
    if (wasActive) logSummary(reason);
    tellAgent(false, 'capture stop');
    surface.setListeningState(false, callEndAutoGenerate ? { callEndAutoGenerate } : {});
    surface.requestSave();
    // The panel stays open until the meeting is saved. If there is no panel, `close` is called now, so that the app can
    // offer to record the next call.
    if (options.panelEnabled === false) surface.close();
    if (callEndAutoGenerate) void fileMeeting(meeting);
    const gate = context.gate.state;
    // The next call can begin before the user confirms that the recorded one is over. The app must still offer to
    // record it.
    const isNextCall = context.callEnd.state.isHandled && gate.callActive;
    gate.lowCount = 0;
    // If a scheduled meeting was recorded and ends early, the next call is a different one.
    gate.promptedUntil = 0;
    // While confidence is still high, the recorded call is probably still going on, so the gate
    // waits for a drop and keeps its flags. If confidence has fallen, or a next call is already
    // active, the flags are reset at once.
    gate.awaitDrop = confidence >= HIGH_CONFIDENCE && !isNextCall;
    if (!gate.awaitDrop) {
      gate.gateShown = false;
      gate.callActive = false;
    }
  }

  async function fileMeeting(of: MeetingRecord): Promise<void> {
    try {
      await finalizer.finalizeNote(of);
    } catch (error) {
      log('error', `[zozuri][call-end] finalize failed: ${messageOf(error)}`);
    }
  }

  // A line without a finite `endedAt` is placed at the current time. Without a meeting start it
  // gets no timing, and a source other than `system` counts as the microphone.
  function keepLine(line: TranscriptLine, of: MeetingRecord): void {
    const now = monotonicTime();
    const at = Number.isFinite(line.endedAt) ? Number(line.endedAt) : now;
    const timing = of.startedAt === null ? {} : turnTiming(line, of.startedAt, of.endedAt ?? now);
    const source = line.source === 'system' ? 'system' : 'mic';
    const speaker = typeof line.speaker === 'string' && { speaker: line.speaker };
    insertTurn(of.turns, { text: line.text.trim(), source, ...speaker, ...timing, at });
  }

  function countEcho(): void {
    echoes += 1;
    // Compares for equality so the hint appears once: the third echo sends it, the fourth doesn't.
    // The counter returns to zero when a capture starts or resumes.
    if (echoes !== ECHOES_BEFORE_HINT) return;
    log('log', `[zozuri][transcript] ${echoes} echoes dropped — suggesting headphones`);
    surface.sendHint({ kind: 'echo' });
    context.emit('capture:hint', { kind: 'echo' });
  }

  function keepGap(chunk: TranscriptGap, of: MeetingRecord): void {
    const turn = gapTurn(chunk, monotonicTime());
    if (!turn) return;
    insertTurn(of.turns, turn);
    const length = turn.endAt === null ? 'open' : `${Math.round((turn.endAt - turn.startAt) / 1000)}s`;
    log('log', `[zozuri][transcript] gap ${length} (${turn.reason ?? '-'})`);
  }

  function keepWords(chunk: TranscriptLine, of: MeetingRecord): void {
    // Logs only the length of what was said, because users send their logs with problem reports.
    const length = textOrEmpty(chunk.text).trim().length;
    log('debug', `[zozuri][transcript] received isFinal=${chunk.isFinal} length=${length}`);
    if (chunk.isFinal) {
      // Counts empty final lines too, so this number can exceed the number of turns kept.
      of.finals += 1;
      lastFinalAt = monotonicTime();
      if (chunk.echoDropped) countEcho();
      if (length > 0) keepLine(chunk, of);
    }
    // Interim lines count as well. Late words of a stopped meeting are left out, because they say
    // nothing about the current call.
    if (length > 0 && chunk.source === 'system' && of === meeting) context.callEnd.hearOthers();
    // Uses the note of the line's own meeting, so late words don't end up in the note of the next
    // one.
    context.notes.keepLine(of.note, chunk);
  }

  /** Adds a line to the transcript of its meeting. Returns false when that meeting is no longer the current one. */
  function handleTranscript(chunk: TranscriptEvent): boolean {
    // Suppose meeting 5 is current and 4 is still draining. A line with `capture` 4 is added to
    // meeting 4, isn't shown in the panel, and gives false. A line with `capture` 3 matches
    // neither and is dropped. Lines without a number belong to the current meeting.
    const of = chunk.capture ? [meeting, ...unwritten].find(({ number }) => number === chunk.capture) : meeting;
    if (!of) return false;
    if (chunk.gap) keepGap(chunk, of);
    else if (chunk.isError) {
      of.errors += 1;
      log('log', `[zozuri][transcript] error transcript received, skipping save: ${chunk.text}`);
    } else keepWords(chunk, of);
    if (of === meeting) surface.sendTranscript(chunk);
    return of === meeting;
  }

  function finishCapture(): Promise<unknown> {
    if (state.stats.active) {
      meeting.finalizing = null;
      stopZozuriCapture({ callEndAutoGenerate: true, reason: 'user-finish' });
      // Set after the stop, because `stopZozuriCapture` reads this flag. If it were already true
      // while the gate reports an active call, the call just recorded would be taken for the next
      // one.
      context.callEnd.state.isHandled = true;
    }
    // Stopping has already queued the finalization, so this promise includes it. Without a running
    // capture, it is the promise of the most recent finalization.
    return finalizer.lastFinalized();
  }

  // Passed as a function because `meeting` is reassigned; a plain value would stay bound to the
  // first record.
  surface.setCloseGuard(createCloseGuard(context, finalizer, { meeting: () => meeting, stop: stopZozuriCapture }));

  context.listen(channels.panelStop, () => {
    log('log', '[zozuri] zozuri panel stop requested by user');
    stopZozuriCapture({ reason: 'user-stop' });
    surface.setListeningState(false);
  });
  context.listen(channels.panelResume, () => {
    log('log', '[zozuri] zozuri panel resume requested by user');
    // `force` is needed because the user may resume when no call is detected.
    triggerZozuriCapture({ preserveCurrentNoteDir: true, force: true });
    surface.setListeningState(true);
  });
  context.listen(channels.generateNotes, (_event, wanted) => {
    const { transcript, notes, promptType, templateId } = isPlainObject(wanted) ? wanted : {};
    const content = {
      transcript: textOrEmpty(transcript),
      notes: textOrEmpty(notes),
      promptType: textOrEmpty(promptType),
    };
    void finalizer.generateNotes(meeting, { ...content, templateId });
  });
  context.listen(channels.panelTemplateSelected, (_event, choice) => {
    const { templateId } = isPlainObject(choice) ? choice : {};
    // A missing or empty id becomes null, which means that no template is chosen.
    meeting.templateId = String(templateId ?? '') || null;
    log('log', `[zozuri] panel template selected: ${meeting.templateId ?? '(none)'}`);
  });
  context.listen(channels.panelClose, () => {
    log('log', '[zozuri] panel close requested by user (gate stays armed to prevent reopen in same call)');
  });

  return {
    triggerZozuriCapture,
    stopZozuriCapture,
    startCapture({ inactive = true } = {}) {
      context.toast.closeZozuriNotification();
      const isBegun = triggerZozuriCapture({ inactive, force: true });
      // The user has started this capture, so its note is shown. An automatic capture must not interrupt the user.
      if (isBegun) context.emit('capture:focus-requested');
      return isBegun;
    },
    pauseCapture() {
      if (!state.stats.active) return false;
      // Pausing twice succeeds without a second event, whereas `resumeCapture` returns false when
      // the capture isn't paused.
      if (isPaused) return true;
      isPaused = true;
      service?.setPaused?.(true);
      log('log', '[zozuri] capture paused (pipeline kept running)');
      context.emit('capture:paused');
      return true;
    },
    resumeCapture() {
      if (!state.stats.active || !isPaused) return false;
      isPaused = false;
      service?.setPaused?.(false);
      log('log', '[zozuri] capture resumed');
      context.emit('capture:resumed');
      return true;
    },
    finishCapture,
    openNote(note) {
      if (state.stats.active) {
        context.emit('capture:focus-requested');
        return false;
      }
      // Prepares the record without starting a capture. A later resume from the panel records into
      // this note.
      meeting = newMeeting(note);
      surface.open();
      return true;
    },
    note: () => meeting.note,
    /** Called after a meeting was saved. Closes the panel, but not while the next capture is running. */
    endCaptureSession() {
      if (state.stats.active) return;
      surface.allowNextClose();
      surface.close();
    },
    getCaptureState: () => ({
      active: state.stats.active,
      paused: isPaused,
      sessionOpen: surface.isOpen(),
      startedAt: meeting.startedAt,
      isWritingDown: unwritten.size > 0,
      segments: meeting.turns.length,
    }),
    getSessionSegments: () => segmentsOf(meeting.turns),
    handleTranscript,
    startTranscription,
    askPageForSound,
    state,
  };
}
