/*
 * Starts and stops the session that detects calls, and carries its results to the main page.
 * `startZozuri` builds a transcription service and an agent manager around a new event bus, stores
 * them in `zozuriState.running`, subscribes to the bus and only then starts the agent. Events flow
 * through `listenTo` to the capture state and the main window, while finished meetings go through
 * `handOver`. `zozuriState.running` tells which session is current: `stopZozuri` clears it first,
 * and code that was waiting compares its own session with it to learn that it was stopped.
 */
import { existsSync } from 'node:fs';
import { isRecord } from '../../common/isRecord';
import { messageOf } from '../../common/messageOf';
import { applyBranding } from '../../common/zozuri/branding';
import { zozuriChannels as channels } from '../../common/zozuri/zozuriChannels';
import type { SubmittedMeeting, TranscriptEvent } from '../../common/zozuri/zozuriRecords';
import { createCallSignalAgentManager, createDeepgramService, ZozuriEventBus } from '../../packages/zozuri-lib/main';
import type { FinishedCapture } from '../../packages/zozuri-lib/main/agent/managerContext';
import { resolveHostZozuriHtmlPath } from '../../packages/zozuri-lib/main/toast/resolveHostZozuriHtmlPath';
import { hostLog } from '../hostLog';
import { canUseChannel, fromMainWindow } from '../ipc/pageMessages';
import { openHostSocket } from '../network/hostNetwork';
import { getPopupCorner } from '../screencapture/uploads/popupCorner';
import { preventToastOverlap } from '../screencapture/windows/cornerWindows';
import { repairDock } from '../sideWindows/repairDock';
import { resolveCaptureBridgePath } from '../sideWindows/resolveCaptureBridgePath';
import { contractSegments } from './contractSegments';
import { forwardTranscript } from './forwardTranscript';
import { requestRelayTicket } from './relayTickets';
import { modelPathForCapture } from './sharedModelManager';
import { submitMeeting } from './submitMeeting';
import { type AgentManager, liveMainWindow, pushToMainWindow, setCaptureActive, zozuriState } from './zozuriState';

/**
 * With `degraded`, the manager stays in `zozuriState.running` although no calls are detected, so a
 * later start takes the `alreadyRunning` path. The other failures leave no session of their own
 * behind.
 */
type StartResult =
  | { ok: true; alreadyRunning?: true }
  | { ok: false; error?: string; degraded?: true; alreadyRunning?: true; reason?: string };

/**
 * The size of a new toast. Its page can ask for more height later, which `grownToastBounds` grants
 * up to 260.
 */
const TOAST_SIZE = { toastWidth: 420, toastHeight: 124 };
/**
 * The lowest confidence at which a matched app is remembered. An update with 59 still reaches the
 * capture and the page, but leaves `lastMatchedApp` as it was.
 */
const SURE_CONFIDENCE = 60;
/** Always part of the transcription vocabulary, so that the name of the product is spelled correctly. */
const PRODUCT_NAME = 'VuzirOdez';

/**
 * Logs `agent-missing` as a warning and other reasons as errors. The `prefix` begins the sentence,
 * so it must fit the words that follow it.
 */
function logAgentDegraded(reason: string, prefix: string): void {
  if (reason === 'agent-missing') {
    const missing = 'the native call-signal-agent is not built in this environment (agent-missing)';
    hostLog.warn(`[zozuri] ${prefix} — call detection inactive: ${missing}. Run the build to have it.`);
  } else {
    const effect = 'call detection is NOT active; the native sidecar failed to spawn or exited unexpectedly';
    hostLog.error(`[zozuri] ${prefix} DEGRADED (${reason}) — ${effect}.`);
  }
}

/**
 * Reads the state at the time of the call, so a meeting context that was set after the start is
 * included in the next call. The title `Standup` with the hint `Kai` and no other vocabulary gives
 * these two and the product name. Duplicates are kept.
 */
function transcriptionVocabulary(): string[] {
  const { meetingContext, vocabulary } = zozuriState;
  const { title, transcriptionHints = [] } = meetingContext ?? {};
  return [...(title ? [title] : []), ...transcriptionHints, ...vocabulary, PRODUCT_NAME];
}

/**
 * The settings are passed as functions that read `zozuriState` when they are called, so a change
 * of the language or the engine needs no new service. The callbacks look up the capture on each
 * call too.
 */
function createService(onTranscript: (event: TranscriptEvent) => void) {
  return createDeepgramService({
    log: hostLog,
    accepts: (event, channel) => canUseChannel(channel, fromMainWindow, event as Parameters<typeof fromMainWindow>[0]),
    resolveWhisperModel: modelPathForCapture,
    getTranscriptionLanguage: () => zozuriState.language,
    getTranscriptionVocabulary: transcriptionVocabulary,
    getTranscriptionEngine: () => zozuriState.engine,
    getRelayTicket: requestRelayTicket,
    openSocket: openHostSocket,
    onAudioLevel: ({ source, level }) => zozuriState.capture?.level(source, level),
    onPermissionNeeded(event) {
      hostLog.info(`[zozuri] capture permission needed — ${JSON.stringify(event)}`);
      // Counts only for the permission `screen`. An event for another permission becomes
      // `mic-blocked`, whatever its status is.
      const screenProblem = event.status === 'refused' ? 'screen-refused' : 'screen-blocked';
      zozuriState.capture?.problem(event.permission === 'screen' ? screenProblem : 'mic-blocked');
    },
    onTranscriptionUnavailable(event) {
      hostLog.info(`[zozuri] transcription unavailable — ${JSON.stringify(event)}`);
      // Only `sidecar-missing` gets another name here. The names matter, because
      // `resumeTranscriptionAfterModel` starts the transcription again only for problems that are
      // listed in `transcriptionProblems`.
      zozuriState.capture?.problem(event.reason === 'sidecar-missing' ? 'engine-missing' : event.reason);
    },
    onTranscript,
    // Only tells the page. The shared state is reset by the `capture:stop` event, which pushes the
    // same message, so the page must cope with receiving it twice.
    onCaptureStop() {
      hostLog.info('[zozuri] onCaptureStop — capture ended');
      pushToMainWindow(channels.captureStopped);
    },
    onEngineChange(notice) {
      hostLog.info(`[zozuri] engine → ${JSON.stringify(notice)}`);
      pushToMainWindow(channels.captureEngine, notice);
    },
  });
}

/**
 * Leaves optional fields out instead of sending null. A `durationSec` of 0 is kept, because only
 * null is dropped, but an empty `templateId` is dropped.
 */
function submittedMeeting(capture: FinishedCapture): SubmittedMeeting {
  const { transcript, notes, segments, durationSec, templateId } = capture;
  return {
    transcript,
    notes,
    segments: contractSegments(segments),
    ...(durationSec !== null && { durationSec }),
    ...(templateId && { templateId }),
  };
}

/**
 * Must run before the manager starts, or events from the start would find no handler. The capture
 * is read once here and used for the whole session.
 */
function listenTo(eventBus: ZozuriEventBus, handOver: (meeting: SubmittedMeeting) => void): void {
  const { capture } = zozuriState;
  eventBus
    .on('update', (update) => {
      const { state, confidence, matchedApp } = update;
      hostLog.debug(`[zozuri] update state=${state} confidence=${confidence} app=${matchedApp || '-'}`);
      // `capture:start` takes the name of the app from here. A weaker update doesn't erase it:
      // Zoom with 80, followed by no app with 0, still gives Zoom.
      if (matchedApp && confidence >= SURE_CONFIDENCE) zozuriState.lastMatchedApp = matchedApp;
      capture?.callSignal(update);
      pushToMainWindow(channels.callSignalUpdate, update);
    })
    .on('health', (health) => {
      hostLog.info(`[zozuri] event:health — status=${health.status} reason=${health.reason || '-'}`);
      pushToMainWindow(channels.health, health);
    })
    .on('capture:start', ({ startedAt }) => {
      hostLog.info('[zozuri] event:capture:start — capture beginning');
      setCaptureActive(true);
      capture?.started({ startedAt, app: zozuriState.lastMatchedApp || null });
      pushToMainWindow(channels.captureStarted);
    })
    .on('capture:stop', () => {
      hostLog.info('[zozuri] event:capture:stop — capture stopping');
      setCaptureActive(false);
      capture?.stopped();
      pushToMainWindow(channels.captureStopped);
    })
    .on('capture:paused', () => capture?.paused())
    .on('capture:resumed', () => capture?.resumed())
    .on('capture:end-suggested', (event) => {
      hostLog.info(`[zozuri] event:capture:end-suggested — ${JSON.stringify(event)}`);
      capture?.ask('call-ended', event.app);
    })
    .on('call-end-finalize', (event) => {
      // An event that isn't finalized still gives the page a meeting, with the duration as its
      // only content. A finalized one hands over nothing here.
      if (!event.finalized) handOver({ transcript: '', notes: '', segments: [], durationSec: event.durationSec });
    })
    .on('toast:dismissed', () => {
      hostLog.info('[zozuri] toast dismissed by user — forwarding to renderer');
      pushToMainWindow(channels.toastWasDismissed);
    })
    .on('capture:hint', (hint) => pushToMainWindow(channels.captureHint, hint))
    .on('capture:focus-requested', () => pushToMainWindow(channels.captureFocus))
    .on('log', ({ level, message }) => hostLog[level === 'log' ? 'info' : level](`[zozuri:lib] ${message}`))
    .on('gate-debug', (event) => hostLog.debug('[zozuri:gate-debug]', JSON.stringify(event)));
}

/**
 * Returns our own translated page for the toast. If the file is missing, `packages/zozuri-lib` shows its own simple
 * page.
 */
function findHostToastPage(): { toastHtmlPath?: string } {
  const path = resolveHostZozuriHtmlPath('zozuriToast.html');
  if (!existsSync(path)) {
    hostLog.info("[zozuri] no host toast HTML — using the library's own toast page");
    return {};
  }
  hostLog.info(`[zozuri] using host toast HTML: ${path}`);
  return { toastHtmlPath: path };
}

function createManager(
  request: Record<string, unknown>,
  eventBus: ZozuriEventBus,
  handOver: (meeting: SubmittedMeeting) => void,
) {
  // The service and the manager need each other. The callback reads `manager` only when a
  // transcript arrives, so the service can be created first. A transcript during the construction
  // would throw, because the constant has no value yet.
  const service = createService((event) => forwardTranscript(event, manager));
  const { branding, localSaveEnabled, autoStopEnabled } = request;
  // A flag that isn't a boolean is left out, so that the default applies. The text `'true'`
  // therefore counts as missing, while `false` is passed on.
  const flags = {
    ...(typeof localSaveEnabled === 'boolean' && { localSaveEnabled }),
    ...(typeof autoStopEnabled === 'boolean' && { autoStopEnabled }),
  };
  const told = `localSaveEnabled=${flags.localSaveEnabled ?? 'default'} autoStopEnabled=${flags.autoStopEnabled ?? 'default'}`;
  hostLog.info(`[zozuri] behavior flags — ${told}`);
  const manager: AgentManager = createCallSignalAgentManager({
    log: hostLog,
    // The main window is looked up on each use, because it may have been closed and opened again.
    get mainWindow() {
      return liveMainWindow();
    },
    deepgramService: service,
    eventBus,
    panelEnabled: false,
    callEndAction: 'ask',
    // Dictation turns automatic capture off while it lasts, without changing the chosen mode,
    // which applies again afterwards.
    getAutoCaptureMode: () => (zozuriState.isDictating ? 'off' : zozuriState.autoCaptureMode),
    getMeetingContext: () => zozuriState.meetingContext,
    getToastCorner: getPopupCorner,
    onToastPlaced: preventToastOverlap,
    ...findHostToastPage(),
    ...TOAST_SIZE,
    toastBridgePath: resolveCaptureBridgePath('meetingToast.js'),
    repairDock,
    ...(isRecord(branding) && { branding: applyBranding(branding) }),
    ...flags,
    onSummarizeRequested(capture) {
      const meeting = submittedMeeting(capture);
      // `submittedMeeting` omits an unknown duration, so the default value fills the gap in the
      // log. Of the transcript and the notes, only the lengths are logged.
      const { transcript, notes, durationSec = 'n/a' } = meeting;
      const size = `transcript=${transcript.length} notes=${notes.length} durationSec=${durationSec}`;
      hostLog.info(`[zozuri] onSummarizeRequested — forwarding Stop & Summarize payload to renderer (${size})`);
      handOver(meeting);
    },
  });
  return { manager, service };
}

/**
 * Nothing is awaited between the check of `running` and the assignment to `zozuriState.running`,
 * so two calls in quick succession can't both create a session. A request that isn't an object
 * counts as an empty one.
 */
export async function startZozuri(request: unknown): Promise<StartResult> {
  const wanted = isRecord(request) ? request : {};
  const { running } = zozuriState;
  const branding = wanted.branding ? 'provided' : 'default';
  hostLog.info(`[zozuri] >>> start requested — branding=${branding} alreadyRunning=${running !== null}`);
  if (running) return continueRunning(running.manager);
  if (!liveMainWindow()) {
    hostLog.warn('[zozuri] start aborted — no live mainWindow to bridge events into');
    return { ok: false, error: 'no-main-window' };
  }
  hostLog.info('[zozuri] phase: constructing event bus, transcription service and call-signal agent manager');
  const eventBus = new ZozuriEventBus();
  const lastMeetings: SubmittedMeeting[] = [];
  // After a stop, the meeting is only returned by `stopZozuri`, because the next user may have signed in by then.
  const handOver = (meeting: SubmittedMeeting) => {
    // Compares with `started` and not with null, because a new session may already run when a late
    // meeting of this one arrives.
    if (zozuriState.running === started) submitMeeting(meeting);
    else lastMeetings.push(meeting);
  };
  const started = { ...createManager(wanted, eventBus, handOver), lastMeetings };
  // Stored before the start is awaited, so that `stopZozuri` can stop a session that is still
  // starting, and a second start finds it.
  zozuriState.running = started;
  listenTo(eventBus, handOver);
  hostLog.info('[zozuri] phase: starting native call-signal agent');
  try {
    await started.manager.start();
  } catch (error) {
    hostLog.error('[zozuri] agent start failed', error);
    setCaptureActive(false);
    // Another session may have taken this place during the wait, so only the session's own entry
    // is removed.
    if (zozuriState.running === started) zozuriState.running = null;
    return { ok: false, error: messageOf(error) };
  }
  // `stopZozuri` ran during the wait. A newer session may be in place by now, so the state stays
  // untouched.
  if (zozuriState.running !== started) return { ok: false, reason: 'stopped' };
  const { degradedReason: reason } = started.manager.getStatus();
  if (reason) {
    logAgentDegraded(reason, '<<< agent started but is');
    return { ok: false, degraded: true, reason };
  }
  hostLog.info('[zozuri] <<< agent started successfully — detection active');
  return { ok: true };
}

/**
 * Options of the new request, such as the branding and the flags, have no effect, because the
 * manager keeps those it was created with. If `setLoggedIn` throws, the result still depends on
 * the status alone.
 */
function continueRunning(manager: AgentManager): StartResult {
  hostLog.info('[zozuri] start called while already running — no-op (idempotent), preserving session + dismiss state');
  try {
    manager.setLoggedIn(true);
  } catch (error) {
    hostLog.error('[zozuri] setLoggedIn during idempotent start threw', error);
  }
  const { degradedReason: reason } = manager.getStatus();
  if (!reason) return { ok: true, alreadyRunning: true };
  logAgentDegraded(reason, 'already running but');
  return { ok: false, degraded: true, alreadyRunning: true, reason };
}

/**
 * Stops the detection of calls and the running capture. Then waits until everything is transcribed, and returns the
 * meetings that the page hasn't received yet.
 */
export async function stopZozuri(): Promise<{ ok: true; meetings?: SubmittedMeeting[] }> {
  const { running, capture } = zozuriState;
  hostLog.info(`[zozuri] >>> stop requested — running=${running !== null}`);
  if (!running) return { ok: true };
  // Cleared before the capture is finished, so that `handOver` collects its meeting in
  // `lastMeetings` instead of sending it to the page. A second stop returns at once, without
  // meetings.
  zozuriState.running = null;
  let finished: Promise<unknown> | undefined;
  try {
    // Not awaited here, so that the detection stops without waiting for the transcription. If
    // `stop` throws, the promise is already stored and is still awaited below.
    finished = running.manager.finishCapture();
    running.manager.stop();
  } catch (error) {
    hostLog.error('[zozuri] stop threw', error);
  }
  void running.service.stopCapture().catch(() => {});
  setCaptureActive(false);
  capture?.stopped();
  hostLog.info('[zozuri] <<< agent stopped — detection inactive');
  // Returning earlier would miss meetings that `handOver` adds during this wait. `allSettled` also
  // accepts undefined and a rejection, so the collected meetings are returned even after a
  // failure.
  await Promise.allSettled([finished]);
  return { ok: true, meetings: running.lastMeetings };
}
