import { monotonicTime } from '../../../../../common/monotonicTime';
import type { AgentUpdate } from '../callSignal';
import { HIGH_CONFIDENCE } from '../gate/gateRules';
import type { CallEndDetector, ManagerContext } from '../managerContext';
import {
  callEndSignals,
  type Evidence,
  evidenceAbsentThreshold,
  hasExternalCallEvidence,
  ICE_LOW_POLLS,
  iceThreshold,
  isIceLow,
  isStillInCall,
  RELIABLE_CALL_APPS,
} from './callEndRules';

const DEBOUNCE = 3;
const MINIMIZE_AGAIN_MS = 300;
/** Milliseconds after the last words of another participant before a call can count as ended. */
const OTHERS_HEARD_MS = 10_000;

const noEvidence = (): Evidence => ({ wasSeen: false, absentPolls: 0, icePeak: 0, iceLowPolls: 0 });

/**
 * Detects the end of a call during a capture, and then stops the capture or lets the host ask the user. This happens
 * only once until `watchAgain` or `clear` is called.
 */
export function createCallEndDetector(context: ManagerContext): CallEndDetector {
  const { log, options } = context;
  const state = { isHandled: false };
  let evidence = noEvidence();
  /**
   * True when a call was detected since the last `clear`. Without a call, for example in a meeting room, no end of a
   * call is reported.
   */
  let hadCall = false;
  let lastEvidenceAt = 0;
  let othersHeardAt = 0;
  let debounce = 0;

  /**
   * True when the end of a call can be reported. False while other participants still speak, so that only a later check
   * reports it.
   */
  const mayEnd = () =>
    hadCall && !state.isHandled && context.surface.isOpen() && monotonicTime() - othersHeardAt >= OTHERS_HEARD_MS;

  function trackIceListeners({ diagnostics }: AgentUpdate) {
    const listeners = diagnostics.browserICEListeners;
    if (diagnostics.webrtcConfirmed && listeners > evidence.icePeak) {
      evidence.icePeak = listeners;
      log('log', `[zozuri][windows-ice] new peak ICE listeners: ${listeners}`);
    }
    const peak = evidence.icePeak;
    if (isIceLow(peak, listeners)) {
      evidence.iceLowPolls += 1;
      const counts = `current=${listeners} peak=${peak} threshold=${iceThreshold(peak)}`;
      log(
        'log',
        `[zozuri][windows-ice] ICE count dropped: ${counts} lowPolls=${evidence.iceLowPolls}/${ICE_LOW_POLLS}`,
      );
    } else if (evidence.iceLowPolls > 0) {
      evidence.iceLowPolls = 0;
      log('log', '[zozuri][windows-ice] ICE count recovered, resetting low-poll counter');
    }
  }

  function trackEvidence(update: AgentUpdate) {
    if (!hadCall && isStillInCall(update)) {
      hadCall = true;
      evidence = noEvidence();
      lastEvidenceAt = monotonicTime();
    }
    if (hasExternalCallEvidence(update)) {
      evidence.wasSeen = true;
      evidence.absentPolls = 0;
      lastEvidenceAt = monotonicTime();
    } else evidence.absentPolls += 1;
    if (context.platform === 'win32') trackIceListeners(update);
  }

  function evaluateCallEnd(previous: AgentUpdate, current: AgentUpdate) {
    if (!context.surface.isOpen()) {
      log('debug', '[zozuri][call-end] skipped — panel not open');
      return;
    }
    const app = (previous.matchedApp || context.gate.state.lastMatchedApp).toLowerCase();
    if (!hadCall || !RELIABLE_CALL_APPS.has(app)) return;
    const signals = callEndSignals(previous, current, app, evidence);
    const { strong, triggered, feedbackLoopEnded, iceDropped } = signals;
    log(
      'debug',
      `[zozuri][call-end] app=${app} dedicatedDropped=${signals.dedicatedDropped}`,
      `rendererMicHintDropped=${signals.hintDropped} iceListenersDropped=${iceDropped}`,
      `stateDropped=${signals.stateDropped} confidenceDropped=${signals.confidenceDropped}`,
      `stateDowngraded=${signals.stateDowngraded} feedbackLoopEnded=${feedbackLoopEnded}`,
      `sessionHadExternalEvidence=${evidence.wasSeen}`,
      `externalEvidenceAbsent=${evidence.absentPolls}/${evidenceAbsentThreshold(evidence)}`,
      `triggered=${triggered} debounce=${debounce}/${DEBOUNCE}`,
    );

    if (debounce === 0 && !triggered) return;
    if (debounce > 0 && isStillInCall(current) && !feedbackLoopEnded && !iceDropped) {
      debounce = 0;
      return;
    }
    debounce = strong ? DEBOUNCE : debounce + 1;
    if (debounce < DEBOUNCE) {
      log('log', `[zozuri] call-end signal ${debounce}/${DEBOUNCE} (debouncing)`);
      return;
    }
    handleCallEnded(app, detailOf(signals, app, previous, current));
  }

  function detailOf(
    signals: ReturnType<typeof callEndSignals>,
    app: string,
    previous: AgentUpdate,
    current: AgentUpdate,
  ): string {
    if (signals.dedicatedDropped) return 'dedicatedInCall dropped';
    if (signals.hintDropped) return 'rendererMicHint dropped (browser call ended)';
    if (signals.iceDropped) {
      const counts = `current=${current.diagnostics.browserICEListeners} peak=${evidence.icePeak}`;
      return `browser ICE listeners dropped (Windows Meet call-end): ${counts}`;
    }
    if (signals.feedbackLoopEnded) {
      const absent = `external evidence absent for ${evidence.absentPolls} polls`;
      return `${absent} (feedback-loop end, sessionHadExternalEvidence=${evidence.wasSeen})`;
    }
    if (signals.switched) return `app switched from ${app} to ${current.matchedApp}`;
    if (signals.stateDropped) return 'state dropped';
    if (signals.stateDowngraded) return `state downgraded (${previous.state}->${current.state})`;
    return 'confidence dropped';
  }

  function checkWallClockCallEnd() {
    if (!mayEnd() || hasExternalCallEvidence(context.current)) return;
    const seconds = (monotonicTime() - lastEvidenceAt) / 1000;
    const threshold = evidence.wasSeen ? 30 : 90;
    if (seconds < threshold) return;
    const app = (context.current.matchedApp || context.gate.state.lastMatchedApp).toLowerCase();
    const limits = `threshold=${threshold}s, sessionHadExternalEvidence=${evidence.wasSeen}`;
    const detail = `wall-clock: external evidence absent for ${Math.round(seconds)}s (${limits})`;
    log('log', `[zozuri][call-end] wall-clock fallback fired — ${detail}`);
    handleCallEnded(app, detail);
  }

  function closeGate() {
    context.gate.state.gateShown = false;
    context.gate.state.lowCount = 0;
  }

  function handleCallEnded(app: string, detail: string) {
    if (options.autoStopEnabled === false) {
      const ignored = `ignoring call-end (${detail || '-'})`;
      log('log', `[zozuri] auto call-end stop disabled — ${ignored}; capture continues until manual stop`);
      return;
    }
    if (!mayEnd()) return;
    state.isHandled = true;
    context.gate.state.callActive = false;
    // If the agent still reports a call in the same app, this is not the next one.
    const { confidence, matchedApp } = context.current;
    context.gate.state.awaitDrop = confidence >= HIGH_CONFIDENCE && matchedApp.toLowerCase() === app;
    if (options.callEndAction === 'ask') {
      suggestCallEnd(app, detail);
      return;
    }
    closeGate();
    log(
      'log',
      `[zozuri] call end detected for app=${app || '-'} (${detail}), stopping capture and foregrounding panel`,
    );
    const wasMinimized = isMainWindowMinimized();
    const reason = `call-end:${detail}`;
    context.capture.stopZozuriCapture({ callEndAutoGenerate: true, reason });
    log('log', '[window-raise] zozuri:call-end → panel bringToFront', { reason });
    context.surface.bringToFront({ inactive: false });
    // On some systems, showing the capture panel also restores the minimised main window. So the main window is
    // minimised again.
    if (wasMinimized) setTimeout(minimizeMainWindowAgain, MINIMIZE_AGAIN_MS);
  }

  const isMainWindowMinimized = () =>
    !!options.mainWindow && !options.mainWindow.isDestroyed() && options.mainWindow.isMinimized();

  function minimizeMainWindowAgain() {
    const { mainWindow } = options;
    if (!mainWindow || mainWindow.isDestroyed() || mainWindow.isMinimized()) return;
    mainWindow.minimize();
    log('log', '[zozuri] re-minimized main window after panel bring-to-front');
  }

  function suggestCallEnd(app: string, detail: string) {
    closeGate();
    log('log', `[zozuri] call end detected for app=${app || '-'} (${detail}) — asking the host instead of stopping`);
    context.emit('capture:end-suggested', { reason: 'call-ended', app: app || null, detail });
  }

  /**
   * Called after several updates in which the agent has reported no call. If no other check has noticed the end of the
   * call, stops the capture or lets the host ask the user.
   */
  function gateResetFallback() {
    if (!mayEnd() || context.current.signals.mediaSessionActive || options.autoStopEnabled === false) return;
    log('log', '[zozuri] gate-reset fallback: stopping capture (handleCallEnded missed)');
    state.isHandled = true;
    if (options.callEndAction === 'ask') {
      suggestCallEnd(context.gate.state.lastMatchedApp, 'gate-reset fallback');
      return;
    }
    context.capture.stopZozuriCapture({ callEndAutoGenerate: true, reason: 'call-end-wallclock' });
    log('log', '[window-raise] zozuri:call-end-fallback → panel bringToFront');
    context.surface.bringToFront({ inactive: false });
  }

  return {
    trackEvidence,
    evaluateCallEnd,
    checkWallClockCallEnd,
    gateResetFallback,
    hearOthers() {
      othersHeardAt = monotonicTime();
    },
    watchAgain() {
      state.isHandled = false;
    },
    clear() {
      state.isHandled = false;
      evidence = noEvidence();
      // The end of the last call must not be reported again. If a call is still running, the next update sets `hadCall`
      // to true.
      hadCall = false;
      lastEvidenceAt = monotonicTime();
      othersHeardAt = 0;
      debounce = 0;
    },
    state,
  };
}
